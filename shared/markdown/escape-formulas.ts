import { parse, postprocess, preprocess } from "micromark";
import { githubSyntax } from "./github-syntax";

/**
 * Matches text that could be a TeX formula. A dollar sign that begins an amount or a variable does not end a formula,
 * as in "$5/$10" or "$MY_VAR:${HOME}".
 */
const FORMULA_PATTERN =
  /(?<!\\)(?:\$\$[^$]+\$\$|\$(?!\s)[^$\n]+(?<![\s\\])\$(?![\p{L}\d({])|\\\(.{1,1000}?\\\)|\\\[[\s\S]{0,3000}?\\\])/gu;
/** Matches the parser's names for code and addresses, in which dollar signs and backslashes have other meanings. */
const OTHER_PATTERN = /^(?:code(?:Fenced|Indented|Text)|resource|definition|autolink|literalAutolink)$/;

/**
 * Escapes TeX formulas, so that Markdown shows their source as written. Otherwise `\{a\}` could lose its backslashes,
 * `x^*` its asterisk, and a matrix its rows.
 */
export function escapeFormulas(markdown: string): string {
  if (!/\$|\\[([]/.test(markdown)) return markdown;
  let escaped = "";
  let position = 0;
  const { write } = parse({ extensions: githubSyntax }).document();
  for (const [kind, { type, start, end }] of postprocess(write(preprocess()(markdown, undefined, true)))) {
    if (kind !== "enter" || !OTHER_PATTERN.test(type)) continue;
    escaped += escapeInProse(markdown.slice(position, start.offset)) + markdown.slice(start.offset, end.offset);
    position = end.offset;
  }
  return escaped + escapeInProse(markdown.slice(position));
}

function escapeInProse(text: string): string {
  return text.replace(FORMULA_PATTERN, (found) => {
    const content = found.replace(/^\\\[/, "").slice(0, -2);
    // Text without a backslash, "^" or "_" may be prose, as in "Dear \[Name\]". A formula never spans paragraphs.
    const isFormula = /[\\^_]/.test(content) && !/\n\s*(?:\n|>)/.test(found);
    return isFormula ? found.replace(/[!-/:-@[-`{-~\n]/g, "\\$&") : found;
  });
}
