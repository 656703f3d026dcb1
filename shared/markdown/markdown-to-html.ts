import { micromark, parse, postprocess, preprocess } from "micromark";
import type {} from "micromark-extension-gfm-autolink-literal"; // Declares the type of the token.
import { withoutBidiOverrides } from "../values/bidi-controls";
import { encloseBareUrls } from "./bare-urls";
import { escapeComparisons } from "./comparisons";
import { githubHtml } from "./github-html";
import { githubSyntax } from "./github-syntax";
import { repairTables } from "./repair-tables";

/**
 * Renders what a bot writes as HTML. Raw HTML is escaped, and links with unsafe schemes lose their address. Check the
 * text with `splitMarkdown` first, because parsing a hostile one could take minutes.
 */
export function markdownToHtml(markdown: string): string {
  // Restore the bars of formulas, which `repairTables` replaces with "\vert{}".
  return micromark(escapeProse(repairTables(withoutBidiOverrides(markdown))), githubHtml).replaceAll("\\vert{}", "|");
}

/** Matches what `escapeProse` may change: dollar signs, escapes, comparisons, and URLs that run into other text. */
const SPECIAL_PATTERN = /\$|\\[!-/:-@[-`{-~]|>[= ]*[€£\d]|:\/\/[!-~]{0,500}[^\s!-~]/;
/** Matches the token types of code and addresses, in which dollar signs and backslashes have other meanings. */
const OTHER_PATTERN = /^(?:code(?:Fenced|Indented|Text)|resource|definition|autolink|literalAutolink)$/;

/** Escapes what Markdown would take for markup although it is text: formulas, Windows paths, and the sign in ">90%". */
function escapeProse(markdown: string): string {
  if (!SPECIAL_PATTERN.test(markdown)) return markdown;
  let escaped = "";
  let position = 0;
  const { write } = parse({ extensions: githubSyntax }).document();
  for (const [kind, { type, start, end }] of postprocess(write(preprocess()(markdown, undefined, true)))) {
    if (kind !== "enter" || !OTHER_PATTERN.test(type)) continue;
    const other = markdown.slice(start.offset, end.offset);
    escaped += escapeText(markdown.slice(position, start.offset));
    escaped += type === "literalAutolink" ? encloseBareUrls(other) : other;
    position = end.offset;
  }
  return escaped + escapeText(markdown.slice(position));
}

function escapeText(text: string): string {
  return escapeComparisons(
    text.replace(FORMULA_OR_PATH_PATTERN, (found) =>
      /^(?:\$|\\[([])/.test(found) ? escapeFormula(found) : escapePath(found),
    ),
  );
}

/**
 * Matches text that could be a TeX formula. A dollar sign that begins an amount or a variable does not end a formula,
 * as in "$5/$10" or "$MY_VAR:${HOME}".
 */
const FORMULA_PATTERN =
  /(?<!\\)(?:\$\$[^$]+\$\$|\$(?!\s)[^$\n]+(?<![\s\\])\$(?![\p{L}\d({])|\\\(.{1,1000}?\\\)|\\\[[\s\S]{0,3000}?\\\])/u;
/** Matches Windows paths such as `C:\Users\me`, `%APPDATA%\npm` and `\\server\share`. */
const PATH_PATTERN = /(?:\b[a-z]:|%\w+%|(?<![\w\\])\\\\[\w.-]+(?=\\[\p{L}\p{N}_]))\\[^:?"<>|\s]*/u;
const FORMULA_OR_PATH_PATTERN = new RegExp(`${FORMULA_PATTERN.source}|${PATH_PATTERN.source}`, "giu");

/**
 * Escapes a TeX formula, so that its source shows as written. Otherwise `\{a\}` could lose its backslashes, `x^*` its
 * asterisk, and a matrix its rows.
 */
function escapeFormula(found: string): string {
  const content = found.replace(/^\\\[/, "").slice(0, -2);
  // Text without a backslash, "^" or "_" may be prose, as in "Dear \[Name\]". A formula never spans paragraphs.
  const isFormula = /[\\^_]/.test(content) && !/\n\s*(?:\n|>)/.test(found);
  // Unescaped bars stay, because the text can span the cells of a table, as in "net_price ($) | gross_price ($)".
  return isFormula ? found.replace(/[!-/:-@[-`{}~\n]|(?<=\\)\|/g, "\\$&") : found;
}

/** Keeps the backslashes of a Windows path. Otherwise `C:\Users\me\.ssh` would lose the last one. */
function escapePath(path: string): string {
  // A doubled backslash is already an escape, except at the start of a network path.
  const start = path.startsWith("\\\\") ? "\\\\" : "";
  return start + path.replace(/\\\\|\\(?=[!-/:-@[-`{-~]|$)/g, "\\\\");
}
