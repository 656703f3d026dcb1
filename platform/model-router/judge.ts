import type { DecisionRequest } from "@shared/this-pc/model-router";

const STOP_WORDS: ReadonlySet<string> = new Set([
  "a",
  "an",
  "and",
  "at",
  "for",
  "in",
  "is",
  "it",
  "of",
  "on",
  "the",
  "then",
  "to",
]);
/**
 * The maximum number of words that are compared, which exceeds any normal page, goal or label. Needed because every
 * user of this computer can send requests here.
 */
const WORDS_MAX = 2000;
/** Matches the description of a control, such as `button "Add to cart" at "Blue mug"`. */
const CONTROL = /^[\w-]+ "/;
const QUOTED = /"((?:[^"\\]|\\.)*)"/g;
const DOUBTFUL = /\b(pay|paid|order|book|purchas|buy|send|sent|post|publish|delet)/i;

/**
 * Answers the questions of a request by comparing words, with scores from 0 (no) to 1 (yes). If there is a goal, a
 * control's score depends on how many of its words occur in the goal. Words that earlier steps have used do not count,
 * and earlier words in the goal count more.
 */
export function answerQuestions({ state, questions }: DecisionRequest): Record<string, { noul: number }> {
  const shown = `${state.page.title} ${state.page.text}`;
  const shownWords = new Set(significantWords(shown));
  const done = significantWords((state.steps ?? []).flatMap(quotedIn).join(" "));
  const left = significantWords(state.goal ?? "");
  for (const word of done) {
    const found = findWord(left, word);
    if (found) left.splice(found.index, found.count);
  }
  const places = wordPositions(left);

  const scores = Object.entries(questions).map(([name, { criteria }]) => {
    const [label = "", ...around] = quotedIn(criteria.true);
    if (state.goal === undefined || !CONTROL.test(criteria.true)) return [name, undefined] as const;
    return [name, scoreControl(significantWords(label), significantWords(around.join(" ")), places)] as const;
  });
  const best = Math.max(0, ...scores.map(([, score]) => score ?? 0));
  return Object.fromEntries(
    scores.map(([name, score]) => [
      name,
      { noul: roundScore(score ?? scorePageClaim(questions[name]?.criteria.true ?? "")) },
    ]),
  );

  function scorePageClaim(claim: string): number {
    // The claim is that the goal has been reached. It is likely if no control on the page matches the goal any more.
    if (state.goal !== undefined && !/risk/i.test(claim)) return 1 - best;
    if (state.goal !== undefined) return DOUBTFUL.test(shown) ? 0.9 : 0.1;
    const words = significantWords(claim);
    return words.filter((word) => shownWords.has(word)).length / Math.max(1, words.length);
  }
}

/** Scores a control. `goal` maps each word of the goal to its position. */
function scoreControl(label: readonly string[], around: readonly string[], goal: ReadonlyMap<string, number>): number {
  if (label.length === 0) return 0;
  const isNamed = (word: string) => goal.has(word);
  const named = label.filter(isNamed);
  const place = Math.min(...named.map((word) => goal.get(word) ?? 0));
  const share = named.length / label.length;
  const context = around.length > 0 ? around.filter(isNamed).length / around.length : 0.5;
  return share * (0.8 + 0.12 * context + 0.08 / (1 + place));
}

/** Finds a word, also if the text splits it in two, such as "checkout" and "check out". */
function findWord(
  words: readonly string[],
  word: string,
): { readonly index: number; readonly count: number } | undefined {
  const whole = words.indexOf(word);
  if (whole >= 0) return { index: whole, count: 1 };
  const index = words.findIndex((first, place) => first + words[place + 1] === word);
  return index >= 0 ? { index, count: 2 } : undefined;
}

/** Maps each word to its first position. Includes pairs of adjacent words joined into one. */
function wordPositions(words: readonly string[]): ReadonlyMap<string, number> {
  const joined = words.map((word, place) => [word + (words[place + 1] ?? ""), place] as const);
  const single = words.map((word, place) => [word, place] as const);
  return new Map([...joined.reverse(), ...single.reverse()]);
}

function quotedIn(text: string): string[] {
  return [...text.matchAll(QUOTED)].map(([, quoted = ""]) => quoted);
}

function significantWords(text: string): string[] {
  const words = text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  return words.filter((word) => !STOP_WORDS.has(word)).slice(0, WORDS_MAX);
}

function roundScore(score: number): number {
  return Math.round(Math.min(1, Math.max(0, score)) * 1000) / 1000;
}
