import { MASCOT_BODY_NAMES, MASCOT_COLOR_NAMES } from "@shared/bots/appearance";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { readBotPrefs } from "../preferences/bot-preferences";

interface Look {
  readonly color: string;
  readonly mascotBody: string;
}

/** The avatar colour and body that are least common among these bots. */
export function leastUsedLook(bots: readonly BotRecord[]): Look {
  const looks = bots.filter((bot) => !readBotPrefs(botIdOf(bot)).hidden).map(lookOf);
  return {
    color: leastUsed(
      MASCOT_COLOR_NAMES,
      looks.map(({ color }) => color),
    ),
    mascotBody: leastUsed(
      MASCOT_BODY_NAMES,
      looks.map(({ mascotBody }) => mascotBody),
    ),
  };
}

export function lookOf(bot: BotRecord): Look {
  const { color, mascotBody } = readBotPrefs(botIdOf(bot));
  return { color: color ?? derivedColor(bot), mascotBody: mascotBody ?? derivedBody(bot) };
}

function leastUsed<Choice extends string>(choices: readonly Choice[], taken: readonly string[]): string {
  const countTaken = (choice: Choice) => taken.filter((other) => other === choice).length;
  return choices.reduce((best, choice) => (countTaken(choice) < countTaken(best) ? choice : best));
}

/**
 * Seeds the hash for the default body, so that it is independent of the default colour. Both are derived from the bot's
 * id.
 */
const BODY_SEED = 0x9e3779b9;

export function derivedColor(bot: BotRecord): string {
  const chosen = bot.project.icon_glyph?.color?.toLowerCase();
  return (
    MASCOT_COLOR_NAMES.find((color) => color === chosen) ?? pickByHash(MASCOT_COLOR_NAMES, textHash(botIdOf(bot), 0))
  );
}

function derivedBody(bot: BotRecord): string {
  return pickByHash(MASCOT_BODY_NAMES, textHash(botIdOf(bot), BODY_SEED));
}

function pickByHash<Choice extends string>(choices: readonly [Choice, ...Choice[]], hash: number): Choice {
  return choices[hash % choices.length] ?? choices[0];
}

function textHash(text: string, seed: number): number {
  let hash = seed;
  for (const character of text) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}
