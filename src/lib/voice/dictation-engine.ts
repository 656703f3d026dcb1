import { desktopBridge } from "@/lib/bridge/bridge";
import { createStoredChoice, useStoredChoice } from "@/lib/storage/stored-choice";
import { selectedMicrophone } from "./microphones";

/** "native" is the system's speech recogniser; "whisper" records a clip and has the platform transcribe it. */
export type DictationEngine = "native" | "whisper";

const preferred = createStoredChoice<DictationEngine>("orvane.dictation.engine.v1", ["native", "whisper"]);

export function useDictationEngine(): DictationEngine {
  return useStoredChoice(preferred);
}

export const setDictationEngine = preferred.set;

export function nativeDictationEngine(): "apple-speech" | "windows-speech" | "none" {
  const platform = desktopBridge()?.platform;
  if (platform === "darwin") return "apple-speech";
  return platform === "win32" ? "windows-speech" : "none";
}

export function hasNativeDictation(): boolean {
  const { speechStart, onSpeechTranscript, onSpeechEnd } = desktopBridge() ?? {};
  return nativeDictationEngine() !== "none" && !!speechStart && !!onSpeechTranscript && !!onSpeechEnd;
}

/**
 * Whether the system's recogniser has listened without hearing anything. It is then not used again until the page
 * reloads.
 */
let hasHeardNothing = false;

export function disableNativeDictation(): void {
  hasHeardNothing = true;
}

/**
 * The engine to use now. The system's recogniser supports only the default microphone, so any other one needs
 * "whisper".
 */
export function activeDictationEngine(): DictationEngine {
  const isNative = preferred.read() === "native" && hasNativeDictation() && !hasHeardNothing && !selectedMicrophone();
  return isNative ? "native" : "whisper";
}
