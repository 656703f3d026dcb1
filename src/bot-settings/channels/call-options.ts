type Options<Value> = readonly (readonly [value: Value, label: string])[];

/** The voices of each engine, by engine name. */
export const CALL_VOICES: Readonly<Record<string, readonly string[]>> = {
  "Live engine": [
    "meridian",
    "quartz",
    "ripple",
    "vesper",
    "willow",
    "stone",
    "gleam",
    "bossa",
    "tempo",
    "beacon",
    "delta",
    "cinder",
  ],
  "Classic engine": ["marin", "cedar", "ash", "ballad", "coral", "sage", "verse", "echo", "alloy", "shimmer"],
};

export const CALL_LANGUAGES: Options<string> = [
  ["", "Detect automatically"],
  ["en", "English"],
  ["es", "Spanish"],
  ["fr", "French"],
  ["de", "German"],
  ["pt", "Portuguese"],
  ["it", "Italian"],
  ["ja", "Japanese"],
  ["hi", "Hindi"],
  ["uk", "Ukrainian"],
  ["zh", "Chinese"],
];

export const CALL_INPUT_MODES: Options<string> = [
  ["vad", "Hands-free"],
  ["ptt", "Hold to talk"],
];

export const CALL_ANSWER_TIMINGS: Options<string> = [
  ["server_vad", "After a short pause"],
  ["semantic_vad", "When you've finished your thought"],
];

export const CALL_SENSITIVITY_OPTIONS: Options<number> = [
  [0.5, "Quiet room or headphones"],
  [0.6, "Normal"],
  [0.75, "Noisy room or laptop speakers"],
];

/** The values are in milliseconds. */
export const CALL_PAUSE_OPTIONS: Options<number> = [
  [450, "Short — quick back-and-forth"],
  [650, "Normal"],
  [1000, "Long — I pause to think"],
];
