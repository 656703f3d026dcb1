import { z } from "zod";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { readStored } from "@/lib/storage/stored";

const KEY = "opennibbbot.remote-voice.v1";

const preferences = z.object({
  provider: z.string().optional(),
  /** The system voice of each bot. */
  voices: z.record(z.string(), z.string()).optional(),
});

/** Whether replies are spoken with this Mac's own voices, because the page shows another computer's workspace. */
export function usesSystemVoices(): boolean {
  const isOffered = isRemoteClient() && desktopBridge()?.platform === "darwin" && "speechSynthesis" in globalThis;
  return isOffered && readStored(KEY, preferences, {}).provider !== "host";
}

/** The voice chosen for the bot, or null for the system's own. */
export function systemVoiceOf(botId: string | undefined): SpeechSynthesisVoice | null {
  const chosen = readStored(KEY, preferences, {}).voices?.[botId ?? ""];
  if (!chosen) return null;
  return speechSynthesis.getVoices().find(({ voiceURI, name }) => voiceURI === chosen || name === chosen) ?? null;
}
