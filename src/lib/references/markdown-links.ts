import { parseThreadLink, type ThreadAddress } from "./thread-links";

/** A segment of a message, found without a full markdown parse. Joining all `raw` values gives the original text. */
export type LinkPiece =
  | { readonly kind: "text"; readonly raw: string }
  | { readonly kind: "code"; readonly raw: string }
  /** `label` is still backslash-escaped. `address` is null if the link is not a thread link. */
  | { readonly kind: "link"; readonly raw: string; readonly label: string; readonly address: ThreadAddress | null };

/** Splits text into links, code and plain segments. */
export function splitMarkdownLinks(text: string): LinkPiece[] {
  if (!text.includes("](") && !text.includes("`")) return [{ kind: "text", raw: text }];
  const pieces: LinkPiece[] = [];
  let plainStart = 0;
  let position = 0;
  while (position < text.length) {
    const piece = codeAt(text, position) ?? linkAt(text, position);
    if (!piece) {
      position += 1;
      continue;
    }
    if (plainStart < position) pieces.push({ kind: "text", raw: text.slice(plainStart, position) });
    pieces.push(piece);
    position += piece.raw.length;
    plainStart = position;
  }
  if (plainStart < text.length) pieces.push({ kind: "text", raw: text.slice(plainStart) });
  return pieces;
}

/**
 * Scans a link's destination, starting just after its "(". `tail` is the length up to and including the closing ")".
 */
export function scanLinkDestination(text: string, start: number): { tail: number; destination: string } | null {
  let position = skipBlanks(text, start);
  let destination: string;
  if (text[position] === "<") {
    const end = text.indexOf(">", position);
    if (end < 0) return null;
    destination = text.slice(position + 1, end);
    position = end + 1;
  } else {
    const end = nestedEnd(text, position, true);
    if (end === undefined) return null;
    destination = text.slice(position, end);
    position = end;
  }
  position = skipBlanks(text, position);
  const titleEnd = scanTitle(text, position);
  if (titleEnd === undefined) return null;
  position = skipBlanks(text, titleEnd);
  return text[position] === ")" ? { tail: position + 1 - start, destination } : null;
}

const LABEL_PATTERN = /^\[((?:[^\]\\]|\\[\s\S])*)\]\(/;
/** Longer links stay text. Without a limit, a hostile text of many brackets would take minutes. */
const LINK_LENGTH_MAX = 2000;

/**
 * Only this many backticks of a fence are counted. Counting all of them would take minutes for a hostile text of
 * backticks.
 */
const FENCE_LENGTH_MAX = 3;

function codeAt(text: string, position: number): LinkPiece | undefined {
  if (text[position] !== "`") return undefined;
  const [fence = "`"] = /^`+/.exec(text.slice(position, position + FENCE_LENGTH_MAX)) ?? [];
  const closing = text.indexOf(fence, position + fence.length);
  return { kind: "code", raw: closing < 0 ? text.slice(position) : text.slice(position, closing + fence.length) };
}

function linkAt(text: string, position: number): LinkPiece | undefined {
  if (text[position] !== "[") return undefined;
  const start = text.slice(position, position + LINK_LENGTH_MAX);
  const label = LABEL_PATTERN.exec(start);
  const scanned = label && scanLinkDestination(start, label[0].length);
  if (!scanned) return undefined;
  const raw = start.slice(0, label[0].length + scanned.tail);
  return { kind: "link", raw, label: label[1] ?? "", address: parseThreadLink(scanned.destination) };
}

/** The end of the link title at `position`: `position` itself if there is no title, undefined if it is unclosed. */
function scanTitle(text: string, position: number): number | undefined {
  const mark = text[position];
  if (mark === '"' || mark === "'") {
    const end = text.indexOf(mark, position + 1);
    return end < 0 ? undefined : end + 1;
  }
  if (mark !== "(") return position;
  const end = nestedEnd(text, position + 1, false);
  return end === undefined ? undefined : end + 1;
}

/** The index of the first unmatched ")". With `endsAtBlank`, whitespace before it also ends the search. */
function nestedEnd(text: string, start: number, endsAtBlank: boolean): number | undefined {
  let depth = 0;
  for (let position = start; position < text.length; position += 1) {
    const character = text[position] ?? "";
    if (character === "(") depth += 1;
    else if (character === ")" && depth > 0) depth -= 1;
    else if (character === ")" || (endsAtBlank && isBlank(character))) return depth === 0 ? position : undefined;
  }
  return endsAtBlank && depth === 0 ? text.length : undefined;
}

function skipBlanks(text: string, start: number): number {
  let position = start;
  while (isBlank(text[position])) position += 1;
  return position;
}

function isBlank(character: string | undefined): boolean {
  return character === " " || character === "\t" || character === "\n" || character === "\r";
}
