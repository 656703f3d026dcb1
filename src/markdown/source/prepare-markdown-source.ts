import { encloseBareUrls } from "./bare-urls";
import { splitCodeSpans } from "./code-spans";
import { escapeDollarDigits } from "./dollar-signs";
import { convertMathDelimiters } from "./math-delimiters";
import { repairTables } from "./repair-tables";
import { encloseSpacedPaths } from "./spaced-paths";

/** Fixes tables, links, dollar signs and math delimiters before parsing. Code is left unchanged. */
export function prepareMarkdownSource(text: string): string {
  if (!/[|$\\]|:\/\/|\]\(/.test(text)) return text;
  const fix = (plain: string) => convertMathDelimiters(escapeDollarDigits(encloseSpacedPaths(encloseBareUrls(plain))));
  return splitCodeSpans(repairTables(text))
    .map(({ content, code }) => (code ? content : fix(content)))
    .join("");
}
