import { useEffect, useRef, useState } from "react";
import { showError } from "@/lib/notices/notices";
import type { VoiceProblem } from "@/lib/voice/microphone-error";
import { canRecordAudio } from "@/lib/voice/microphones";
import type { DictatedField } from "./dictated-text";
import type { DictationRun } from "./run";
import { startDictation } from "./start-dictation";

export interface Dictation {
  readonly isAvailable: boolean;
  readonly status: "idle" | "listening" | "transcribing";
  readonly problem?: VoiceProblem;
  start(): void;
  stop(): void;
}

export interface DictationOptions extends DictatedField {
  /** When this changes, the dictation ends. The words still reach the field in which it began. */
  readonly resetKey: string | number;
  readonly onLevel: (level: number) => void;
  readonly onUntranscribed?: (recording: Blob) => void;
}

export function useDictation({ read, write, resetKey, onLevel, onUntranscribed }: DictationOptions): Dictation {
  const [{ status, problem }, setState] = useState<Pick<Dictation, "status" | "problem">>({ status: "idle" });
  const current = useRef<DictationRun>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key ends the dictation
  useEffect(
    () => () => {
      current.current?.finish();
      current.current = undefined;
      setState({ status: "idle" });
    },
    [resetKey],
  );

  function startRun() {
    // An earlier run may still be transcribing for the field in which it began.
    const isCurrent = () => current.current === run;
    setState({ status: "listening" });
    const run = startDictation(
      { read, write },
      {
        onLevel(level) {
          if (isCurrent()) onLevel(level);
        },
        onTranscribing() {
          if (isCurrent()) setState({ status: "transcribing" });
        },
        onEnd(ended) {
          if (!isCurrent()) return ended && showError(ended.message); // the user has left the field
          current.current = undefined;
          setState({ status: "idle", problem: ended });
        },
        onUntranscribed,
      },
    );
    current.current = run;
  }
  return { isAvailable: canRecordAudio(), status, problem, start: startRun, stop: () => current.current?.finish() };
}
