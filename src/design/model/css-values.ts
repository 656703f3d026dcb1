import { roundTo } from "@shared/design/values";

const PX_NUMBER = /^(-?\d+(?:\.\d+)?)(?:px)?$/;

/** Parses a plain pixel value such as "12px" or "12"; null for any other value. */
export function pxNumber(value: string | undefined): number | null {
  const digits = PX_NUMBER.exec(value?.trim() ?? "")?.[1];
  return digits === undefined ? null : Number(digits);
}

export function pxText(value: number): string {
  return `${roundTo(value)}px`;
}

export function isSetLength(value: string | undefined): value is string {
  return !!value && value !== "auto";
}

/** Returns the number at the start of a text, ignoring its unit. */
export function leadingNumber(text: string | null | undefined): number | undefined {
  const number = Number.parseFloat(text ?? "");
  return Number.isFinite(number) ? number : undefined;
}

export function cssWords(value: string | undefined): string[] {
  return splitCssList(value, " ");
}

/** Splits a value at commas, or at white space. Separators inside parentheses and quotes do not count. */
export function splitCssList(value: string | undefined, separator: "," | " "): string[] {
  const pieces: string[] = [];
  let piece = "";
  let quote = "";
  let depth = 0;
  for (const character of value ?? "") {
    if (quote) quote = character === quote ? "" : quote;
    else if (character === '"' || character === "'") quote = character;
    else if (character === "(") depth += 1;
    else if (character === ")") depth = Math.max(0, depth - 1);
    else if (depth === 0 && (separator === "," ? character === "," : /\s/.test(character))) {
      pieces.push(piece);
      piece = "";
      continue;
    }
    piece += character;
  }
  return [...pieces, piece].map((text) => text.trim()).filter(Boolean);
}

/** Converts a CSS keyword to a label: "space-between" becomes "Space between". */
export function optionLabel(value: string): string {
  return (value.charAt(0).toUpperCase() + value.slice(1)).replaceAll("-", " ");
}
