import { encloseBareUrls } from "./bare-urls";
import { splitCodeSpans } from "./code-spans";
import { escapeDollarDigits } from "./dollar-signs";
import { convertMathDelimiters } from "./math-delimiters";
import { repairTables } from "./repair-tables";

/** Fixes tables, bare URLs, dollar signs and math delimiters before parsing. Code is left unchanged. */
export function prepareMarkdownSource(text: string): string {
  if (!/[|$\\]|:\/\//.test(text)) return text;
  return splitCodeSpans(repairTables(text))
    .map(({ content, code }) => (code ? content : convertMathDelimiters(escapeDollarDigits(encloseBareUrls(content)))))
    .join("");
}
