import { splitMarkdownLinks } from "./markdown-links";
import { isThreadLink, isUuidText, parseThreadLink, type ThreadAddress, threadLinkUrl } from "./thread-links";
import {
  findThreadReferences,
  isUsableTitle,
  type ReferencePiece,
  resolveThreadRef,
  type ThreadRef,
  type ThreadTitleEntry,
} from "./thread-titles";

/** Rewrites `#Title` references as links, so that they still work after a thread is renamed. */
export function linkThreadRefs(text: string, entries: readonly ThreadTitleEntry[], currentOwnerId?: string): string {
  if (!text.includes("#")) return text;
  return splitMarkdownLinks(text)
    .map((piece) => {
      if (piece.kind !== "text") return piece.raw;
      const parts = findThreadReferences(piece.raw, entries, currentOwnerId);
      return parts.map((part) => (part.ref ? markdownLink(part.ref) : part.text)).join("");
    })
    .join("");
}

/** Splits plain text into segments for display, resolving both `#Title` references and thread links. */
export function splitThreadRefs(
  text: string,
  entries: readonly ThreadTitleEntry[],
  currentOwnerId?: string,
): ReferencePiece[] {
  const pieces = splitMarkdownLinks(text).flatMap((piece): ReferencePiece[] => {
    if (piece.kind === "text") return findThreadReferences(piece.raw, entries, currentOwnerId);
    const ref = piece.kind === "link" && piece.address && resolveThreadRef(entries, piece.address, currentOwnerId);
    return [ref ? { text: piece.label.replace(/\\([\s\S])/g, "$1"), ref } : { text: piece.raw }];
  });
  return pieces.length > 0 ? pieces : [{ text }];
}

/** The text to insert in the composer for a pasted link or id of a known thread; null for any other text. */
export function threadRefToken(
  text: string,
  entries: readonly ThreadTitleEntry[],
  currentOwnerId?: string,
): { token: string; ref: ThreadRef } | null {
  const address = pastedAddress(text.trim());
  const ref = address && resolveThreadRef(entries, address, currentOwnerId);
  if (!ref) return null;
  // Several threads can have the same title, such as the runs of a routine.
  const isShared = entries.some(
    ({ threadId, title }) => threadId !== ref.threadId && title.trim().toLowerCase() === ref.title.toLowerCase(),
  );
  const isClear = isUsableTitle(ref.title) && !ref.title.startsWith("#") && !isShared;
  return { token: isClear ? `#${ref.title}` : markdownLink(ref), ref };
}

/** The spaces to insert before and after a token that replaces the text from `start` to `end`. */
export function tokenSpacing(text: string, start: number, end: number): { lead: "" | " "; trail: "" | " " } {
  return {
    lead: /[\p{L}\p{N}_#&]$/u.test(text.slice(0, start)) ? " " : "",
    trail: /^[\p{L}\p{N}_]/u.test(text.slice(end)) ? " " : "",
  };
}

function markdownLink(ref: ThreadRef): string {
  return `[${ref.title.replace(/[[\]\\]/g, "\\$&")}](${threadLinkUrl(ref)})`;
}

function pastedAddress(text: string): ThreadAddress | null {
  const [link, ...others] = splitMarkdownLinks(text);
  if (link?.kind === "link" && others.length === 0) return link.address;
  if (isThreadLink(text)) return parseThreadLink(text);
  return isUuidText(text) ? { threadId: text } : null;
}
