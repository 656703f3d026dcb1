/** What a face can express. */
export const MASCOT_STATES = [
  "sleeping",
  "waking",
  "idle",
  "listening",
  "thinking",
  "searching",
  "working",
  "excited",
  "surprised",
  "suspicious",
  "angry",
  "drowsy",
  "happy",
  "curious",
  "confused",
  "bored",
  "proud",
  "shy",
  "sad",
  "laughing",
  "scared",
  "playful",
  "celebrate",
  "orbit",
  "radar",
  "progress",
  "spawning",
  "humming",
  "loading",
  "dictating",
  "sending",
  "receiving",
  "uploading",
  "writing",
  "notifying",
  "alerting",
  "bouncing",
  "dragging",
  "powering-down",
] as const;

export type MascotState = (typeof MASCOT_STATES)[number];

/** The moods that a person can pin on a bot, in the order of the picker. */
export const MASCOT_MOODS = [
  "idle",
  "happy",
  "curious",
  "drowsy",
  "working",
  "thinking",
  "listening",
  "sleeping",
  "suspicious",
  "proud",
] as const satisfies readonly MascotState[];

/** Further names that a bot's settings may hold. */
export const EXPRESSION_ALIASES: ReadonlyMap<string, MascotState> = new Map([
  ["deadpan", "idle"],
  ["friendly", "happy"],
  ["focused", "working"],
  ["thinking", "thinking"],
  ["excited", "excited"],
  ["sleepy", "drowsy"],
  ["surprised", "surprised"],
  ["skeptical", "suspicious"],
  ["worried", "scared"],
  ["mischievous", "playful"],
]);

/** The state that a name stands for, or null when it stands for none. */
export function normalizeExpression(name: string | null | undefined): MascotState | null {
  return MASCOT_STATES.find((state) => state === name) ?? EXPRESSION_ALIASES.get(name ?? "") ?? null;
}
