import { currentLanguage } from "./translate";

type Pair = readonly [opening: string, closing: string];

const GUILLEMETS: Pair = ["«", "»"];
const CORNER_BRACKETS: Pair = ["「", "」"];

/** Quotation marks by language code. Languages without an entry quote “like this”. */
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
export function inQuotationMarks(value: string): string {
  const [opening, closing] = QUOTATION_MARKS[currentLanguage()] ?? ["“", "”"];
  return `${opening}${value}${closing}`;
}

/** Appends a remark in parentheses. Chinese and Japanese use full-width parentheses, without a space. */
export function withParenthesis(text: string, remark: string): string {
  return /^(ja|zh)/.test(currentLanguage()) ? `${text}（${remark}）` : `${text} (${remark})`;
}

/** Adds the language's question mark to a phrase. */
export function asQuestion(phrase: string): string {
  const code = currentLanguage();
  if (/^(ja|zh)/.test(code)) return `${phrase}？`;
  if (code === "es") return `¿${phrase}?`;
  return code === "fr" ? `${phrase} ?` : `${phrase}?`;
}
