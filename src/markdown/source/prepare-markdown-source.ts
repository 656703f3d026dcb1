import { encloseSpacedPaths } from "@shared/links/spaced-paths";
import { encloseBareUrls } from "./bare-urls";
import { splitCodeSpans } from "./code-spans";
import { escapeComparisons } from "./comparisons";
import { escapeDollarDigits } from "./dollar-signs";
import { convertMathDelimiters } from "./math-delimiters";
import { repairTables } from "./repair-tables";

/** Fixes tables, links, comparisons, dollar signs and math delimiters before parsing. Code is left unchanged. */
export function prepareMarkdownSource(text: string): string {
  if (!/[|$\\]|:\/\/|\]\(|>[= ]*[€£\d]/.test(text)) return text;
  const fix = (plain: string) =>
    convertMathDelimiters(escapeDollarDigits(encloseSpacedPaths(encloseBareUrls(escapeComparisons(plain)))));
  return splitCodeSpans(repairTables(text))
    .map(({ content, code }) => (code ? content : fix(content)))
    .join("");
}
