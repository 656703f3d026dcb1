import { z } from "zod";
import type { TurnDetection } from "./turn-detector";

/** The pause is long, because the stand-in cannot detect whether a sentence is finished. */
export const SEMANTIC_DETECTION: TurnDetection = { threshold: 0.6, silenceMs: 1100 };

const settingsSchema = z.object({
  voice: z.string().optional().catch(undefined),
  input_mode: z.string().catch("vad"),
  vad_type: z.string().catch("server_vad"),
  vad_threshold: z.number().catch(0.6),
  silence_ms: z.number().catch(650),
});

export interface CallSettings {
  readonly voice?: string | undefined;
  /** Whether the user holds a button while speaking. */
  readonly isPushToTalk: boolean;
  readonly turnDetection: TurnDetection;
}

/** Reads the settings that the app stored with the bot's voice channel. */
export function readCallSettings(stored: Readonly<Record<string, unknown>>): CallSettings {
  const { voice, input_mode, vad_type, vad_threshold: threshold, silence_ms: silenceMs } = settingsSchema.parse(stored);
  const isPushToTalk = input_mode === "ptt";
  const detection = vad_type === "semantic_vad" ? SEMANTIC_DETECTION : { threshold, silenceMs };
  return { voice, isPushToTalk, turnDetection: isPushToTalk ? null : detection };
}
