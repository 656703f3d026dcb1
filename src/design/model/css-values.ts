import { roundTo } from "@shared/design/values";

const PX_NUMBER = /^(-?\d+(?:\.\d+)?)(?:px)?$/;

/** The number of a plain pixel value such as "12px" or "12"; null for any other value. */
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

/** Splits a value at white space outside parentheses. */
export function cssWords(value: string | undefined): string[] {
  const words: string[] = [];
  let word = "";
  let depth = 0;
  for (const character of value ?? "") {
    if (character === "(") depth += 1;
    if (character === ")") depth = Math.max(0, depth - 1);
    if (depth > 0 || !/\s/.test(character)) {
      word += character;
    } else if (word) {
      words.push(word);
      word = "";
    }
  }
  return word ? [...words, word] : words;
}
