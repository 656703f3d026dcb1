/** The settings of a bot's live calls. Fields that the app does not know are sent back unchanged. */
export interface LiveCallSettings {
  readonly voice?: string;
  /** Empty to detect it. */
  readonly language?: string;
  /** "vad" if the user just talks, "ptt" if they hold a button for it. */
  readonly input_mode?: string;
  readonly vad_type?: string;
  /** The loudness that counts as speech, from 0 to 1. */
  readonly vad_threshold?: number;
  /** The pause that ends the user's turn, in milliseconds. */
  readonly silence_ms?: number;
}

export const VAD_DEFAULTS = { threshold: 0.6, silenceMs: 650, prefixPaddingMs: 300 } as const;
