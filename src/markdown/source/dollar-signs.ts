/**
 * A dollar sign opens a formula or is just a dollar sign, as in "$5 and $10". It opens one when as many signs close it,
 * both stand equally close to what is between them, and that does not read like an amount in a sentence.
 */

/** Puts a backslash before every dollar sign that is only a dollar sign. The text holds no code. */
export function escapeProseDollars(text: string): string {
  let escaped = "";
  let position = 0;
  // In a web address the parser takes a sign for no formula, and a backslash for part of the address.
  for (const { 0: found, index: dollar } of text.matchAll(/\$|https?:\/\/[^\s<>()[\]|]*/g)) {
    if (found !== "$" || dollar < position) continue;
    escaped += text.slice(position, dollar);
    const end = isEscaped(text, dollar) ? dollar + 1 : dollarFormulaEnd(text, dollar);
    const width = dollarRun(text, dollar);
    escaped += end === undefined ? "\\$".repeat(width) : text.slice(dollar, end);
    position = end ?? dollar + width;
  }
  return escaped + text.slice(position);
}

/** Where the formula ends that the dollar sign at the position opens; nothing when it opens none. */
export function dollarFormulaEnd(text: string, start: number): number | undefined {
  const width = dollarRun(text, start);
  const closing = text.indexOf("$", start + width);
  if (width > 2 || closing < 0 || dollarRun(text, closing) !== width || isEscaped(text, closing)) return undefined;
  const end = closing + width;
  const content = text.slice(start + width, closing);
  if (width === 2) return end;
  const isLopsided = /^\s/.test(content) !== /\s$/.test(content);
  if (isLopsided || content.trim() === "" || /\d/.test(text[end] ?? "")) return undefined;
  // Variables of a shell in a path, as in "$HOME/$USER".
  if (/[/:]$/.test(content) && /[\w({]/.test(text[end] ?? "")) return undefined;
  return /^\d/.test(content) && readsLikeSentence(content) ? undefined : end;
}

/** Whether the text after a dollar sign, as far as it has arrived, may still turn out to be a formula. */
export function couldBecomeFormula(content: string): boolean {
  return !readsLikeSentence(content);
}

export function dollarRun(text: string, position: number): number {
  let end = position;
  while (text[end] === "$") end += 1;
  return end - position;
}

/** Whether an odd number of backslashes stands before the position. */
export function isEscaped(text: string, position: number): boolean {
  let first = position;
  while (text[first - 1] === "\\") first -= 1;
  return (position - first) % 2 === 1;
}

/** An amount and a word, two words in a row, or a script that formulas are not written in. */
const SENTENCE_PATTERN =
  /^\d\S*\s+\(?(?:\p{L}{2}|\p{L}\s)|\p{L}{2}[^\s\p{L}]?\s+\p{L}{2}|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;

function readsLikeSentence(content: string): boolean {
  return SENTENCE_PATTERN.test(content.replace(/\\[a-zA-Z]+(?:\{[^{}]*\}?)?/g, ""));
}
