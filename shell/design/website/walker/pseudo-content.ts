/*
 * Parses the computed value of the CSS property `content`, because browsers have no API for the displayed text.
 */

export type PseudoSide = "::before" | "::after";

export interface ContentSources {
  /** Returns the value of an attribute. */
  readonly attr?: (name: string) => string;
  /** Returns the value of a counter. */
  readonly count?: (name: string) => number;
}

export interface PseudoContent {
  /** The displayed text. */
  readonly text: string;
  /** The URL of the image, or an empty string. */
  readonly url: string;
}

const QUOTED = /"(?:\\[\s\S]|[^"\\])*(?:"|$)|'(?:\\[\s\S]|[^'\\])*(?:'|$)/.source;
/** A quoted string, the slash before the alternative text, or a name that may start a function. */
const TOKEN = new RegExp(`(${QUOTED})|(/)|(-?[a-z][\\w-]*)(\\()?`, "gi");
const QUOTE_MARKS: Readonly<Record<string, string>> = { "open-quote": "“", "close-quote": "”" };

export function pseudoContent(value: string, { attr = () => "", count = () => 1 }: ContentSources = {}): PseudoContent {
  let text = "";
  let url = "";
  const tokens = new RegExp(TOKEN);
  for (let token = tokens.exec(value); token; token = tokens.exec(value)) {
    const [, quoted, slash, name = "", bracket] = token;
    if (slash) break; // The alternative text follows, which is for screen readers only.
    if (quoted) text += unquote(quoted);
    else if (!bracket) text += QUOTE_MARKS[name.toLowerCase()] ?? "";
    else {
      const argument = argumentAt(value, tokens.lastIndex);
      tokens.lastIndex += argument.length + 1;
      const [first = "", second, third] = splitArguments(argument);
      switch (name.toLowerCase()) {
        case "url":
          url ||= unquote(argument.trim());
          break;
        case "counter":
          text += formatNumeral(count(first), second);
          break;
        case "counters":
          text += formatNumeral(count(first), third);
          break;
        case "attr":
          text += attr(first.split(/\s/)[0] ?? "");
          break;
      }
    }
  }
  return { text, url };
}

/** Resolves the escapes of a quoted string. Returns any other text unchanged. */
function unquote(text: string): string {
  const [quote] = text;
  if (quote !== '"' && quote !== "'") return text;
  const end = text.length > 1 && text.endsWith(quote) ? -1 : undefined;
  return text.slice(1, end).replace(/\\(?:([0-9a-f]{1,6})[ \t\n]?|([\s\S]?))/gi, (_escape, code, character) => {
    if (code) return characterOf(Number.parseInt(code, 16));
    return character === "\n" ? "" : character;
  });
}

function characterOf(code: number): string {
  const isValid = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff);
  return isValid ? String.fromCodePoint(code) : "\ufffd";
}

/** Returns the text from `start` to the function's closing bracket. */
function argumentAt(value: string, start: number): string {
  const parts = new RegExp(`${QUOTED}|\\\\[\\s\\S]|[()]`, "g");
  parts.lastIndex = start;
  let depth = 1;
  for (let part = parts.exec(value); part; part = parts.exec(value)) {
    if (part[0] === "(") depth++;
    if (part[0] === ")" && --depth === 0) return value.slice(start, part.index);
  }
  return value.slice(start);
}

function splitArguments(argument: string): string[] {
  const parts = argument.match(new RegExp(`(?:${QUOTED}|[^,"'])+`, "g")) ?? [];
  return parts.map((part) => part.trim());
}

/** Formats a number in a CSS list style. */
export function formatNumeral(value: number, style = "decimal"): string {
  switch (style.toLowerCase()) {
    case "none":
      return "";
    case "disc":
      return "•";
    case "circle":
      return "◦";
    case "square":
      return "▪";
    case "decimal-leading-zero":
      return value >= 0 && value <= 9 ? `0${value}` : `${value}`;
    case "lower-alpha":
    case "lower-latin":
      return alphabeticNumeral(value);
    case "upper-alpha":
    case "upper-latin":
      return alphabeticNumeral(value).toUpperCase();
    case "lower-roman":
      return romanNumeral(value).toLowerCase();
    case "upper-roman":
      return romanNumeral(value);
    default:
      return `${value}`;
  }
}

/** Formats a number alphabetically: 1 is "a", 26 is "z" and 27 is "aa". */
function alphabeticNumeral(value: number): string {
  if (value <= 0) return "";
  const last = (value - 1) % 26;
  return alphabeticNumeral((value - 1 - last) / 26) + String.fromCharCode(97 + last);
}

const ROMAN: readonly (readonly [value: number, digits: string])[] = [
  [1000, "M"],
  [900, "CM"],
  [500, "D"],
  [400, "CD"],
  [100, "C"],
  [90, "XC"],
  [50, "L"],
  [40, "XL"],
  [10, "X"],
  [9, "IX"],
  [5, "V"],
  [4, "IV"],
  [1, "I"],
];

function romanNumeral(value: number): string {
  if (value < 1 || value > 3999) return `${value}`;
  let rest = value;
  let text = "";
  for (const [size, digits] of ROMAN) {
    text += digits.repeat(Math.floor(rest / size));
    rest %= size;
  }
  return text;
}
