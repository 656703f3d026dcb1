import { type BotRecord, botIdOf } from "../bots/bot-record";

/** The default look of a bot without a chosen avatar, derived deterministically from its id. */
const COLORS = ["green", "blue", "red", "orange", "purple", "cyan", "pink", "yellow", "teal", "coral"] as const;
const BODIES = [
  "cursor",
  "blob",
  "circle",
  "squircle",
  "capsule",
  "drop",
  "shield",
  "hexagon",
  "diamond",
  "star",
] as const;

const BODY_SEED = 0x9e3779b9;

export function derivedColor(bot: BotRecord): string {
  const chosen = bot.project.icon_glyph?.color?.toLowerCase();
  return COLORS.find((color) => color === chosen) ?? pick(COLORS, textHash(botIdOf(bot), 0));
}

export function derivedBody(bot: BotRecord): string {
  return pick(BODIES, textHash(botIdOf(bot), BODY_SEED));
}

function pick<Choice extends string>(choices: readonly [Choice, ...Choice[]], hash: number): Choice {
  return choices[hash % choices.length] ?? choices[0];
}

function textHash(text: string, seed: number): number {
  let hash = seed;
  for (const character of text) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}
