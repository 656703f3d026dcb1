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

export const WORKING_STATES: ReadonlySet<MascotState> = new Set([
  "thinking",
  "searching",
  "working",
  "progress",
  "loading",
  "dictating",
  "sending",
  "receiving",
  "uploading",
  "writing",
]);

/** The moods that the user can pin on a bot, in picker order. */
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

/** Other expression names that a bot's stored settings may contain, with the states that replace them. */
const EXPRESSION_ALIASES: ReadonlyMap<string, MascotState> = new Map([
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

/** Returns the state for a name or alias; null if it is unknown. */
export function normalizeExpression(name: string | null | undefined): MascotState | null {
  return MASCOT_STATES.find((state) => state === name) ?? EXPRESSION_ALIASES.get(name ?? "") ?? null;
}
