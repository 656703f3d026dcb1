/**
 * A markdown block in which attachment tags are ignored: fenced code or HTML. Blocks open by the CommonMark rules, and
 * `<pasted-text>` counts as HTML.
 */
export type ProtectedBlock =
  | { readonly kind: "fence"; readonly character: string; readonly length: number }
  | { readonly kind: "until-token"; readonly token: string }
  | { readonly kind: "until-blank" };

/**
 * Matches the start of a code fence. If another backtick follows on the line, the backticks are inline code instead.
 */
const FENCE = /^ {0,3}(`{3,}(?!.*`)|~{3,})(.*)$/s;

const BLOCK_TAG_LINE = new RegExp(
  `^</?(?:${[
    "address|article|aside|base|basefont|blockquote|body|caption|center|col|colgroup|dd|details|dialog|dir|div|dl|dt",
    "fieldset|figcaption|figure|footer|form|frame|frameset|h[1-6]|head|header|hr|html|iframe|legend|li|link|main|menu",
    "menuitem|nav|noframes|ol|optgroup|option|p|param|search|section|summary|table|tbody|td|tfoot|th|thead|title|tr",
    "track|ul",
  ].join("|")})(?:[ \\t]|/?>|$)`,
  "i",
);
const ATTRIBUTE = String.raw`[ \t]+[a-z_:][\w.:-]*(?:[ \t]*=[ \t]*(?:"[^"]*"|'[^']*'|[^ \t"'=<>\x60]+))?`;
const COMPLETE_TAG_LINE = new RegExp(
  `^(?:<[a-z][a-z0-9-]*(?:${ATTRIBUTE})*[ \\t]*/?>|</[a-z][a-z0-9-]*[ \\t]*>)[ \\t]*$`,
  "i",
);

/**
 * Returns the code fence or HTML block that this line opens, if any. A block that closes on the same line is ignored.
 */
export function blockOpenedBy(line: string): ProtectedBlock | undefined {
  const fence = FENCE.exec(line)?.[1];
  if (fence) return { kind: "fence", character: fence.charAt(0), length: fence.length };
  const comment = line.toLowerCase().lastIndexOf("<!--");
  if (comment >= 0 && !line.includes("-->", comment)) return { kind: "until-token", token: "-->" };

  const text = line.replace(/^ {1,3}/, "");
  if (/[\r\u2028\u2029]/.test(text)) return undefined;
  const token = closingToken(text);
  if (token) return text.toLowerCase().includes(token, 2) ? undefined : { kind: "until-token", token };
  return BLOCK_TAG_LINE.test(text) || COMPLETE_TAG_LINE.test(text) ? { kind: "until-blank" } : undefined;
}

export function closesBlock(block: ProtectedBlock, line: string): boolean {
  switch (block.kind) {
    case "fence": {
      const [, run = "", rest = ""] = FENCE.exec(line) ?? [];
      return run.startsWith(block.character) && run.length >= block.length && rest.trim() === "";
    }
    case "until-token":
      return line.toLowerCase().includes(block.token);
    case "until-blank":
      return line.trim() === "";
  }
}

function closingToken(text: string): string | undefined {
  const element = /^<(pasted-text|script|pre|style|textarea)(?:[ \t>]|$)/i.exec(text)?.[1];
  if (element) return `</${element.toLowerCase()}>`;
  if (text.startsWith("<?")) return "?>";
  if (/^<!\[CDATA\[/i.test(text)) return "]]>";
  return /^<![a-z]/i.test(text) ? ">" : undefined;
}
