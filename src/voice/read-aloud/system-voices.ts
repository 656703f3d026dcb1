import { z } from "zod";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { readStored, writeStored } from "@/lib/storage/stored";

const REMOTE_VOICE_KEY = "opennibbbot.remote-voice.v1";

const preferences = z.object({
  provider: z.string().optional(),
  /** By bot id. */
  voices: z.record(z.string(), z.string()).optional(),
});

export type RemoteVoiceProvider = "system" | "host";

/**
 * Whether replies can be spoken with this Mac's voices. Only offered while the page shows another computer's workspace.
 */
export function systemVoicesAvailable(): boolean {
  return isRemoteClient() && desktopBridge()?.platform === "darwin" && "speechSynthesis" in globalThis;
}

export function usesSystemVoices(): boolean {
  return systemVoicesAvailable() && remoteVoiceProvider() === "system";
}

export function remoteVoiceProvider(): RemoteVoiceProvider {
  return readPreferences().provider === "host" ? "host" : "system";
}

export function setRemoteVoiceProvider(provider: RemoteVoiceProvider): void {
  writeStored(REMOTE_VOICE_KEY, { ...readPreferences(), provider });
}

/** The id of the system voice chosen for a bot; empty for the system's default. */
export function remoteBotVoice(botId: string): string {
  return readPreferences().voices?.[botId] ?? "";
}

export function setRemoteBotVoice(botId: string, voiceId: string): void {
  const { voices, ...others } = readPreferences();
  writeStored(REMOTE_VOICE_KEY, { ...others, voices: { ...voices, [botId]: voiceId } });
}

export function onSystemVoicesChange(changed: () => void): () => void {
  speechSynthesis.addEventListener("voiceschanged", changed);
  return () => speechSynthesis.removeEventListener("voiceschanged", changed);
}

/** The voice chosen for the bot, or null for the system's own. */
export function findSystemVoice(botId: string | undefined): SpeechSynthesisVoice | null {
  const chosen = remoteBotVoice(botId ?? "");
  if (!chosen) return null;
  return speechSynthesis.getVoices().find(({ voiceURI, name }) => voiceURI === chosen || name === chosen) ?? null;
}

function readPreferences() {
  return readStored(REMOTE_VOICE_KEY, preferences, {});
}
