import { encloseAddresses } from "./bare-addresses";
import { splitCodeSpans } from "./code-spans";
import { escapeProseDollars } from "./dollar-signs";
import { convertMathDelimiters } from "./math-delimiters";
import { repairTables } from "./repair-tables";

/** The text as the parser has to read it to see what its writer meant. Code stays as it is. */
export function prepareMarkdownSource(text: string): string {
  if (!/[|$\\]|:\/\//.test(text)) return text;
  return splitCodeSpans(repairTables(text))
    .map(({ content, code }) => (code ? content : convertMathDelimiters(escapeProseDollars(encloseAddresses(content)))))
    .join("");
}
