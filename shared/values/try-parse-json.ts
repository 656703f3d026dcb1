/** The maximum nesting depth. No real document is deeper, and recursive functions can process this depth safely. */
const DEPTH_MAX = 200;

/** Like `JSON.parse`, but returns undefined if the text is invalid or nested too deeply. */
export function tryParseJson(text: string): unknown {
  if (isTooComplex(text)) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * Whether JSON is nested too deeply or holds too many values. Must be checked before outside text is parsed:
 * `JSON.parse` takes many seconds for a million levels or keys.
 */
export function isTooComplex(text: string, maxValues = Number.POSITIVE_INFINITY): boolean {
  let depth = 0;
  let commas = 0;
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    if (code === QUOTE) at = endOfString(text, at);
    else if (code === OPENING_BRACKET || code === OPENING_BRACE) depth++;
    else if (code === CLOSING_BRACKET || code === CLOSING_BRACE) depth--;
    else if (code === COMMA) commas++;
    if (depth > DEPTH_MAX || commas >= maxValues) return true;
  }
  return false;
}

const QUOTE = 0x22;
const COMMA = 0x2c;
const BACKSLASH = 0x5c;
const OPENING_BRACKET = 0x5b;
const CLOSING_BRACKET = 0x5d;
const OPENING_BRACE = 0x7b;
const CLOSING_BRACE = 0x7d;

/**
 * Returns the index of the quote that ends a string. Most of a large document is in strings, such as a picture's data.
 */
function endOfString(text: string, start: number): number {
  for (let end = text.indexOf('"', start + 1); end !== -1; end = text.indexOf('"', end + 1)) {
    let before = end;
    while (text.charCodeAt(before - 1) === BACKSLASH) before--;
    if ((end - before) % 2 === 0) return end;
  }
  return text.length;
}
