/**
 * Tells math delimiters from literal dollar signs, as in "$5 and $10". A sign opens a formula if an equally long run
 * closes it, the padding inside is symmetric, and the content does not look like an amount followed by prose.
 */

/**
 * Escapes every dollar sign that is not a math delimiter. A formula that contains an escaped dollar sign gets the
 * delimiters "\(" and "\)". `text` must not contain code.
 */
export function escapeDollarDigits(text: string): string {
  let escaped = "";
  let position = 0;
  // Skip URLs: the parser sees no math in them, and a backslash would become part of the URL.
  for (const { 0: found, index: dollar } of text.matchAll(/\$|https?:\/\/[^\s<>()[\]|]*/g)) {
    if (found !== "$" || dollar < position) continue;
    escaped += text.slice(position, dollar);
    const end = isEscaped(text, dollar) ? dollar + 1 : dollarFormulaEnd(text, dollar);
    const width = dollarRun(text, dollar);
    const formula = text.slice(dollar, end);
    if (end === undefined) escaped += "\\$".repeat(width);
    else escaped += width === 1 && formula.includes("\\$") ? `\\(${formula.slice(1, -1)}\\)` : formula;
    position = end ?? dollar + width;
  }
  return escaped + text.slice(position);
}

/** The end of the formula that the dollar sign at `start` opens, or undefined if it opens none. */
export function dollarFormulaEnd(text: string, start: number): number | undefined {
  const width = dollarRun(text, start);
  const closing = indexOfUnescaped(text, "$", start + width);
  if (width > 2 || closing === undefined || dollarRun(text, closing) !== width) return undefined;
  const end = closing + width;
  const content = text.slice(start + width, closing);
  const isPadded = /^\s/.test(content);
  // Not formulas: "Luigi's ($$) and Osteria ($$)" or "Price ($) and cost ($)".
  if (/^\)[\s\S]/.test(content) || ((width === 2 || isPadded) && isPlainText(content))) return undefined;
  if (width === 2) return end;
  // A text with a dollar sign inside, as in "$FV = \$5 \times 3$", is a formula only if it has no words.
  if (content.includes("$") && /[\p{Ll}\p{Lo}]{2}|,\s|\n\s*\n/u.test(withoutCommands(content))) return undefined;
  if (isPadded !== /\s$/.test(content) || content.trim() === "") return undefined;
  // Only formulas begin with a command, as in "3$\times$3".
  if (/^\s?\\[a-zA-Z]/.test(content)) return end;
  // One of the signs belongs to an amount outside, as in "5$ and 10$", "$5, $10" or "$ 5, $ 10".
  if (isBehindAmount(text, start) || (isPadded ? /^\s?\d/ : /^\d/).test(text.slice(end, end + 2))) return undefined;
  // Variables in code, as in "$HOME/$USER" or "$a,$b".
  if (/(?<!\^)[/:;,.+*=]$/.test(content) && /[\w({]/.test(text[end] ?? "")) return undefined;
  const words = content.trim();
  // In "Bitcoin ($BTC) and Ether ($ETH)", "$12 ($x$)" or "=$A$1+SUM($B$1:$B$9)", the next sign belongs to what follows.
  if (/(?:\s["'“„«([*_]+|[（「(])$/.test(words)) return undefined;
  return /^\d/.test(words) && readsLikeSentence(words) ? undefined : end;
}

const SIGN_BEHIND_AMOUNT_PATTERN =
  /(?<=\d\s?)\$[\s,.;:!?)\]/|*"'“”’»—…、。，；：！？）\p{Lo}]|(?<=\d)\$[-–~〜～+](?:\s|\d|\p{L}{2})/uy;

/** Whether a dollar sign belongs to the number before it, as in "5 $ and 10$/month", but not in "10$^3$". */
export function isBehindAmount(text: string, dollar: number): boolean {
  SIGN_BEHIND_AMOUNT_PATTERN.lastIndex = dollar;
  return SIGN_BEHIND_AMOUNT_PATTERN.test(text);
}

/** Whether the partial text after a dollar sign could still become a formula. */
export function couldBecomeFormula(content: string): boolean {
  return !readsLikeSentence(content);
}

export function dollarRun(text: string, position: number): number {
  let end = position;
  while (text[end] === "$") end += 1;
  return end - position;
}

export function indexOfUnescaped(text: string, closer: string, from: number): number | undefined {
  let position = text.indexOf(closer, from);
  while (position >= 0 && isEscaped(text, position)) position = text.indexOf(closer, position + 1);
  return position < 0 ? undefined : position;
}

/** Whether an odd number of backslashes precedes `position`. */
export function isEscaped(text: string, position: number): boolean {
  let first = position;
  while (text[first - 1] === "\\") first -= 1;
  return (position - first) % 2 === 1;
}

/**
 * Signs of prose: an amount followed by a word, two words in a row, or Chinese or Japanese characters. One letter
 * counts as a word only before another word or an amount: "5 a month" and "5 y 10", but not "2 x + 1". A single short
 * word may be a unit, as in "5 kg" or "10 km/h".
 */
const SENTENCE_PATTERN =
  /^(?![\d.,]+\s\p{L}{1,3}(?:[/^]\S*)?$)\d\S*\s+\(?(?:\p{L}{2}|\p{L}\s+(?:\p{L}{2}|\d))|\p{L}{2}[^\s\p{L}]?\s+\p{L}{2}|[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u;

/** Whether a text has words, and no signs or commands of formulas. */
export function isPlainText(content: string): boolean {
  const text = content.replace(/https?:\S+/g, "");
  return /\p{L}\p{Ll}{3}|\p{Lo}/u.test(text) && !/[=^]|\w_[\w{]|\\(?!\$)/.test(text);
}

function readsLikeSentence(content: string): boolean {
  return SENTENCE_PATTERN.test(withoutCommands(content));
}

/** Replaces each TeX command by "=", so that "1 \leq i \leq n" does not read like "1 i n". */
function withoutCommands(formula: string): string {
  return formula.replace(/\\[a-zA-Z]+(?:\{(?:[^{}\\]|\\[^a-zA-Z])*\}?)?/g, "=");
}
