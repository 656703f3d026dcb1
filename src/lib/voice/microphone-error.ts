import { translate } from "@/lib/language/translate";

/** What went wrong with the microphone, and the system's settings page that can mend it. */
export interface VoiceProblem {
  readonly message: string;
  readonly settingsPane?: "mic" | "speech";
}

/** Explains why a microphone could not be opened. */
export function microphoneProblem(error: unknown): VoiceProblem {
  switch (error instanceof Error ? error.name : "") {
    case "NotAllowedError":
    case "SecurityError":
      return { message: translate("composer.dictation.micBlocked"), settingsPane: "mic" };
    case "NotFoundError":
    case "OverconstrainedError":
      return { message: translate("composer.dictation.noMic") };
    case "NotReadableError":
      return { message: translate("composer.dictation.micBusy") };
    default:
      return { message: translate("composer.dictation.failed") };
  }
}
