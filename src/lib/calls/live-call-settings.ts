/** The settings of a bot's live calls. Fields that the app does not know are sent back unchanged. */
export interface LiveCallSettings {
  readonly voice?: string;
  /** The spoken language; empty to detect it. */
  readonly language?: string;
  /** How the user's turn starts: "vad" by voice detection, "ptt" by holding a push-to-talk button. */
  readonly input_mode?: string;
  readonly vad_type?: string;
  /** The minimum loudness that counts as speech, from 0 to 1. */
  readonly vad_threshold?: number;
  /** How long a pause ends the user's turn, in milliseconds. */
  readonly silence_ms?: number;
}

export const VAD_DEFAULTS = { threshold: 0.6, silenceMs: 650, prefixPaddingMs: 300 } as const;
