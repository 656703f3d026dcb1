/**
 * Rebrands a bot's text for display: "Zendrel" in prose, and the names of the agent's folder and settings file. Code
 * blocks, commands and URLs are left unchanged because programs read them, but an inline code span holding only a path
 * is rewritten.
 */

const MAYBE = /Zendrel|\.zendrel|zendrel\.ya?ml/;

/** Matches everything that is not prose: code blocks, inline code spans and URLs. */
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
