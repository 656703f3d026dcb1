import { currentLanguage } from "./translate";

type Pair = readonly [opening: string, closing: string];

const GUILLEMETS: Pair = ["«", "»"];
const CORNER_BRACKETS: Pair = ["「", "」"];

/** By language code. The other languages quote “like this”. */
const QUOTATION_MARKS: Readonly<Record<string, Pair>> = {
  de: ["„", "“"],
  es: GUILLEMETS,
  fr: ["« ", " »"],
  ja: CORNER_BRACKETS,
  uk: GUILLEMETS,
  "zh-hant": CORNER_BRACKETS,
  "zh-hk": CORNER_BRACKETS,
  "zh-mo": CORNER_BRACKETS,
  "zh-tw": CORNER_BRACKETS,
};

/** Quotes a value for use in a translated sentence. */
export function quoted(value: string): string {
  const [opening, closing] = QUOTATION_MARKS[currentLanguage()] ?? ["“", "”"];
  return `${opening}${value}${closing}`;
}

/** Appends a remark in parentheses. Chinese and Japanese use full-width ones, without a space. */
export function withRemark(text: string, remark: string): string {
  return /^(ja|zh)/.test(currentLanguage()) ? `${text}（${remark}）` : `${text} (${remark})`;
}

/** Turns a phrase into a question. */
export function asQuestion(phrase: string): string {
  const code = currentLanguage();
  if (/^(ja|zh)/.test(code)) return `${phrase}？`;
  if (code === "es") return `¿${phrase}?`;
  return code === "fr" ? `${phrase} ?` : `${phrase}?`;
}
