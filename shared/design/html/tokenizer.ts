/* A tolerant HTML tokenizer. It parses pasted text, so it must take linear time for any input. */
import { decodeEntities } from "./entities";

export interface StartTag {
  readonly kind: "start";
  /** The tag's name in lower case. The names of its attributes are in lower case too. */
  readonly name: string;
  readonly attributes: Attributes;
  readonly isSelfClosing: boolean;
}

export type Token =
  StartTag | { readonly kind: "end"; readonly name: string } | { readonly kind: "text"; readonly text: string };

export type Attributes = ReadonlyMap<string, string>;

const ATTRIBUTE = /([^\s=/>"']+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>"']+)))?/g;

/** Yields tags and decoded text. Drops comments, doctypes and XML declarations. A `<` that opens no tag is text. */
export function* tokenize(markup: string): Generator<Token> {
  const html = removeSections(removeSections(markup, /<!--/g, "-->"), /<!doctype|<\?xml/gi, ">");
  const tagEnds = findTagEnds(html);
  const tagStart = /<(\/?)([a-z][a-z0-9-]*)/gi;
  let position = 0;
  for (let match = tagStart.exec(html); match; match = tagStart.exec(html)) {
    const end = tagEnds[tagStart.lastIndex];
    if (!end) continue;
    if (match.index > position) yield { kind: "text", text: decodeEntities(html.slice(position, match.index)) };
    const name = (match[2] ?? "").toLowerCase();
    const body = html.slice(tagStart.lastIndex, end);
    yield match[1]
      ? { kind: "end", name }
      : { kind: "start", name, attributes: parseAttributes(body), isSelfClosing: body.endsWith("/") };
    position = tagStart.lastIndex = end + 1;
  }
  if (position < html.length) yield { kind: "text", text: decodeEntities(html.slice(position)) };
}

function parseAttributes(text: string): Attributes {
  const attributes = new Map<string, string>();
  if (text === "") return attributes;
  for (const [, name = "", doubleQuoted, singleQuoted, unquoted] of text.matchAll(ATTRIBUTE)) {
    attributes.set(name.toLowerCase(), decodeEntities(doubleQuoted ?? singleQuoted ?? unquoted ?? ""));
  }
  return attributes;
}

/**
 * For each offset, finds the `>` that ends a tag whose attributes start there, ignoring `>` inside quotes; 0 if there
 * is none. A single backward pass is used, because a forward search from every `<` would take quadratic time if many
 * tags are unclosed.
 */
function findTagEnds(html: string): Uint32Array {
  const ends = new Uint32Array(html.length + 1);
  const endAfterNextQuote = { '"': 0, "'": 0 };
  let end = 0;
  for (let index = html.length - 1; index >= 0; index--) {
    const character = html[index];
    if (character === ">") end = index;
    else if (character === '"' || character === "'") {
      [end, endAfterNextQuote[character]] = [endAfterNextQuote[character], end];
    }
    ends[index] = end;
  }
  return ends;
}

function removeSections(text: string, opening: RegExp, closing: string): string {
  let kept = "";
  let position = 0;
  for (let match = opening.exec(text); match; match = opening.exec(text)) {
    const end = text.indexOf(closing, opening.lastIndex);
    if (end < 0) break;
    kept += text.slice(position, match.index);
    position = opening.lastIndex = end + closing.length;
  }
  return kept + text.slice(position);
}
