import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { disableNativeDictation } from "@/lib/voice/dictation-engine";
import type { VoiceProblem } from "@/lib/voice/microphone-error";
import { type DictatedField, fieldAfterSpeech, transcriptWriter } from "./dictated-text";
import type { DictationEvents, DictationRun } from "./run";

/** How long the system's recogniser may take to return its final words. */
const FINISH_GRACE_MS = 6000;

/**
 * Ends the current run when another one starts. The shell dictates for one run at a time, and its events do not name
 * the run.
 */
let replaceCurrent: (() => void) | undefined;

/**
 * Dictates with the system's recogniser. Calls `onUnavailable` if the recogniser cannot listen but recording might
 * work. After `finish` it no longer does so, because the microphone must stay off.
 */
export function startNativeRun(field: DictatedField, events: DictationEvents, onUnavailable: () => void): DictationRun {
  const { speechStart, speechFinish, speechStop, onSpeechTranscript, onSpeechEnd } = desktopBridge() ?? {};
  let target = field;
  const write = transcriptWriter({ read: () => target.read(), write: (text) => target.write(text) });
  let hasHeard = false;
  let isFinishing = false;
  let graceTimer: ReturnType<typeof setTimeout> | undefined;

  replaceCurrent?.();
  const subscriptions = [
    onSpeechTranscript?.(({ text }) => {
      if (!text) return;
      hasHeard = true;
      write(text);
    }),
    onSpeechEnd?.(({ code, reason }) => {
      removeListeners();
      if (!code && !hasHeard) {
        disableNativeDictation();
        events.onEnd({ message: translate("composer.dictation.nativeHeardNothing") });
      } else if (!hasHeard && !isFinishing && shouldFallBackToRecording(code, reason)) {
        console.warn(`[dictation] native engine unavailable (${reason ?? code}); recording for Whisper instead`);
        onUnavailable();
      } else {
        events.onEnd(nativeDictationError(code, reason));
      }
    }),
  ];
  function removeListeners(): void {
    clearTimeout(graceTimer);
    removeEventListener("pagehide", stopListening);
    for (const unsubscribe of subscriptions.splice(0)) unsubscribe?.();
    if (replaceCurrent === endReplaced) replaceCurrent = undefined;
  }
  function endReplaced(): void {
    removeListeners();
    events.onEnd();
  }
  function stopListening(): void {
    removeListeners();
    speechStop?.().catch(ignored("nothing listens to it any more"));
    events.onEnd(hasHeard ? undefined : { message: translate("composer.dictation.heardNothing") });
  }
  replaceCurrent = endReplaced;
  addEventListener("pagehide", stopListening); // otherwise the recogniser would keep listening

  speechStart?.().catch((error) => {
    if (replaceCurrent !== endReplaced) return;
    if (isFinishing) return stopListening();
    console.warn("[dictation] native start failed; recording for Whisper instead", error);
    removeListeners();
    onUnavailable();
  });
  return {
    finish() {
      if (replaceCurrent !== endReplaced) return;
      if (!isFinishing) target = fieldAfterSpeech(field);
      isFinishing = true;
      if (!speechFinish) return stopListening();
      events.onTranscribing();
      graceTimer = setTimeout(stopListening, FINISH_GRACE_MS);
      speechFinish().catch(stopListening);
    },
  };
}

const NEEDS_THE_USER = ["mic-permission", "speech-permission", "no-microphone"];

/** Whether recording might work instead. It would fail too if a permission or the microphone is missing. */
function shouldFallBackToRecording(code: number, reason = ""): boolean {
  return code === 2 || (code !== 0 && !NEEDS_THE_USER.includes(reason));
}

export function nativeDictationError(
  code: number,
  reason: string | undefined,
  platform = desktopBridge()?.platform,
): VoiceProblem | undefined {
  if (!code) return undefined;
  if (code === 2) return { message: translate("composer.dictation.unsupported") };
  switch (reason) {
    case "speech-privacy":
      return { message: translate("composer.dictation.windowsOnlineSpeech"), settingsPane: "speech" };
    case "mic-permission": {
      const key = platform === "darwin" ? "composer.dictation.permission" : "composer.dictation.windowsMic";
      return { message: translate(key), settingsPane: "mic" };
    }
    case "speech-permission":
      return { message: translate("composer.dictation.permission"), settingsPane: "speech" };
    case "no-microphone":
      return { message: translate("composer.dictation.noMic") };
    case "helper-build-failed":
      return { message: translate("composer.dictation.setupFailed") };
    default:
      return { message: translate("composer.dictation.failed") };
  }
}
