import { MASCOT_BODY_NAMES, MASCOT_COLOR_NAMES } from "@shared/bots/appearance";
import { type BotRecord, botIdOf } from "../bots/bot-record";

/** Keeps a bot's default body independent of its default colour. Both are derived from its id. */
const BODY_SEED = 0x9e3779b9;

export function derivedColor(bot: BotRecord): string {
  const chosen = bot.project.icon_glyph?.color?.toLowerCase();
  return MASCOT_COLOR_NAMES.find((color) => color === chosen) ?? pick(MASCOT_COLOR_NAMES, textHash(botIdOf(bot), 0));
}

export function derivedBody(bot: BotRecord): string {
  return pick(MASCOT_BODY_NAMES, textHash(botIdOf(bot), BODY_SEED));
}

function pick<Choice extends string>(choices: readonly [Choice, ...Choice[]], hash: number): Choice {
  return choices[hash % choices.length] ?? choices[0];
}

function textHash(text: string, seed: number): number {
  let hash = seed;
  for (const character of text) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}
