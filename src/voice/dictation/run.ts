import type { VoiceProblem } from "@/lib/voice/microphone-error";

/** One dictation, from the press of the microphone button to the last word. */
export interface DictationRun {
  /** Stops listening. The words heard until now still reach the field. */
  readonly finish: () => void;
}

export interface DictationEvents {
  readonly onLevel: (level: number) => void;
  /** Called when the microphone is off and the last words are still being transcribed. */
  readonly onTranscribing: () => void;
  readonly onEnd: (problem?: VoiceProblem) => void;
  /** Called with a recording that could not be turned into text, so that what was said is not lost. */
  readonly onUntranscribed?: (recording: Blob) => void;
}
