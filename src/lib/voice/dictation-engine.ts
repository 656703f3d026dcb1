import { desktopBridge } from "@/lib/bridge/bridge";
import { createStoredChoice, useStoredChoice } from "@/lib/storage/stored-choice";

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
