/**
 * Shows the maker's word as the product's in what a bot writes: "Zendrel" in running text, and the names of the
 * agent's own folder and settings file. Code blocks, commands and web addresses stay as they are, since they are read
 * by programs; a path alone in an inline code span is changed.
 */

const MAYBE = /Zendrel|\.zendrel|zendrel\.ya?ml/;

/** What is no running text, in the order it is found: a code block, an inline code span, a web address. */
const PROTECTED = /```[\s\S]*?(?:```|$)|`[^`\n]*`|\b(?:https?:\/\/|www\.)[^\s<>"'`)\]]*/g;

const PATH_START = String.raw`(?<=^|[\s("'“‘[*>/~])`;
const FOLDER = new RegExp(String.raw`${PATH_START}\.zendrel(?=$|[\s/\\)"'”’\]*.,:;!?])`, "g");
const SETTINGS_FILE = /(?<=^|[\s("'“‘[*>/~\\])zendrel(?=\.ya?ml\b)/g;
const NAME = /(?<=^|[\s("'“‘[*>])Zendrel(?=$|['’]s\b|[.,:;!?](?![\p{L}\p{N}_/])|[\s)"'”’\]*])/gu;

export function toDisplayBrand(text: string): string {
  if (!MAYBE.test(text)) return text;
  let shown = "";
  let end = 0;
  for (const match of text.matchAll(PROTECTED)) {
    shown += rewriteProse(text.slice(end, match.index)) + rewriteProtected(match[0]);
    end = match.index + match[0].length;
  }
  return shown + rewriteProse(text.slice(end));
}

function rewriteProse(text: string): string {
  return rewritePaths(text).replace(NAME, "Orvane");
}

function rewriteProtected(text: string): string {
  const isPathSpan = /^`[^`\s]+`$/.test(text);
  return isPathSpan ? `\`${rewritePaths(text.slice(1, -1))}\`` : text;
}

function rewritePaths(text: string): string {
  return text.replace(FOLDER, ".orvane").replace(SETTINGS_FILE, "orvane");
}
