const STOP_WORDS: ReadonlySet<string> = new Set([
  "a",
  "an",
  "and",
  "of",
  "the",
  "to",
  "your",
  "der",
  "die",
  "das",
  "und",
]);

/** Splits a text into words, in lower case and without accents. */
function significantWords(text: string): string[] {
  const plain = text
    .normalize("NFD")
    .replace(/\p{M}/gu, "")
    .replace(/(\p{Ll})(\p{Lu})/gu, "$1 $2")
    .replace(/\be-(?=\p{L})/giu, "e") // Treats "E-mail" as "email".
    .toLowerCase();
  return (plain.match(/[\p{L}\p{N}]+/gu) ?? []).filter((word) => !STOP_WORDS.has(word));
}

/** Returns how well a label matches a text, from 0 (no common word) to 1 (the same words). */
export function similarity(label: string, text: string): number {
  const [labelWords, textWords] = [significantWords(label), significantWords(text)];
  if (labelWords.length === 0 || textWords.length === 0) return 0;
  const common = textWords.filter((word) =>
    labelWords.some((other) => other === word || (word.length > 2 && other.startsWith(word))),
  );
  return common.length / textWords.length - Math.max(0, labelWords.length - textWords.length) * 0.01;
}

/**
 * Returns the item whose label matches the text best. Returns the first one on a tie, and undefined if none matches.
 */
export function bestMatch<Item>(
  items: readonly Item[],
  labelOf: (item: Item) => string,
  text: string,
  atLeast = 0.5,
): Item | undefined {
  let best: { readonly item: Item; readonly score: number } | undefined;
  for (const item of items) {
    const score = similarity(labelOf(item), text);
    if (score >= atLeast && score > (best?.score ?? 0)) best = { item, score };
  }
  return best?.item;
}
