import { useEffect, useRef, useState } from "react";
import { microphoneProblem } from "@/lib/voice/microphone-error";
import { type Recorder, startRecording } from "@/lib/voice/recorder";
import { createVoiceMessage, type VoiceMessage } from "./voice-message";

export interface VoiceMessageOptions {
  /** When this changes, the recording ends and goes to `onKeep`. */
  readonly resetKey: string | number;
  readonly onSend: (message: VoiceMessage) => void;
  /** Receives a message that cannot be sent, or that the user left without sending, so that it is not lost. */
  readonly onKeep: (message: VoiceMessage) => void;
  readonly onError: (message: string) => void;
  readonly onLevel: (level: number) => void;
}

interface VoiceMessageState {
  readonly state: "idle" | "starting" | "recording" | "sending";
  /** While recording, in milliseconds since the epoch. */
  readonly startedAt?: number;
}

export interface VoiceMessageRecorder extends VoiceMessageState {
  start(): void;
  /** Ends the recording and sends it. */
  finish(): void;
  cancel(): void;
}

/** One recording. The recorder is missing while it starts, and again once it has been stopped. */
interface Run {
  recorder?: Recorder;
}

/** Records the microphone and sends the recording with its transcript. */
export function useVoiceMessage({
  resetKey,
  onSend,
  onKeep,
  onError,
  onLevel,
}: VoiceMessageOptions): VoiceMessageRecorder {
  const [shown, setShown] = useState<VoiceMessageState>({ state: "idle" });
  const current = useRef<Run>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: an ended recording must use its own callbacks, not those of the next one
  useEffect(
    () => () => {
      const recorder = takeRecorder();
      resetState();
      recorder?.stop().then(createVoiceMessage).then(onKeep, showError);
    },
    [resetKey],
  );

  function start() {
    if (current.current) return;
    const run: Run = {};
    current.current = run;
    setShown({ state: "starting" });
    startRecording({ onLevel, onLimit: finish }).then(
      (recorder) => {
        if (current.current !== run) return recorder.cancel();
        run.recorder = recorder;
        setShown({ state: "recording", startedAt: Date.now() });
      },
      (error) => {
        if (current.current !== run) return;
        resetState();
        showError(error);
      },
    );
  }
  function finish() {
    const run = current.current;
    const recorder = takeRecorder();
    if (!recorder) return;
    setShown({ state: "sending" });
    recorder
      .stop()
      .then(createVoiceMessage)
      .then((message) => (message.attachment ? onSend(message) : onKeep(message)))
      .catch(showError)
      .finally(() => current.current === run && resetState());
  }
  function cancel() {
    takeRecorder()?.cancel();
    resetState();
  }
  function takeRecorder(): Recorder | undefined {
    const recorder = current.current?.recorder;
    if (current.current) current.current.recorder = undefined;
    return recorder;
  }
  function resetState() {
    current.current = undefined;
    setShown({ state: "idle" });
  }
  function showError(error: unknown) {
    onError(microphoneProblem(error).message);
  }
  return { ...shown, start, finish, cancel };
}
