import { encloseSpacedPaths } from "@shared/links/spaced-paths";
import { encloseBareUrls } from "@shared/markdown/bare-urls";
import { escapeComparisons } from "@shared/markdown/comparisons";
import { escapeDollarDigits } from "@shared/markdown/dollar-signs";
import { repairTables } from "@shared/markdown/repair-tables";
import { splitCodeSpans } from "./code-spans";
import { escapeItemDates } from "./german-dates";
import { convertMathDelimiters } from "./math-delimiters";

/** Fixes tables, links, comparisons, dates, dollar signs and math delimiters before parsing. Code is left unchanged. */
export function prepareMarkdownSource(text: string): string {
  if (!/[|$\\]|:\/\/|\]\(|>[= ]*[€£\d]|[-+*.)][ \t]+\d{1,2}\. /.test(text)) return text;
  const fix = (plain: string) =>
    convertMathDelimiters(
      escapeDollarDigits(encloseSpacedPaths(encloseBareUrls(escapeComparisons(escapeItemDates(plain))))),
    );
  return splitCodeSpans(repairTables(text))
    .map(({ content, code }) => (code ? content : fix(content)))
    .join("");
}
