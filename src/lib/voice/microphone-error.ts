import { translate } from "@/lib/language/translate";

/** A problem with the microphone, and the system settings page where the user can fix it. */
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
