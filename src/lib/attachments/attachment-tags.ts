import { shortenFileName } from "@/lib/files/shorten-file-name";
import { blockOpenedBy, closesBlock, type ProtectedBlock } from "./protected-blocks";

export interface AttachedFile {
  /** The file's path: under `/workspace/uploads/` for an upload, otherwise on the user's own computer. */
  readonly path: string;
  /** The file's name, sanitised for display. */
  readonly name: string;
  /** Whether the stored file name is a generated UUID, which means nothing to the user. */
  readonly private?: boolean;
}

export interface TaggedText {
  /** The message text without its attachment tags. */
  readonly display: string;
  readonly images: readonly AttachedFile[];
  readonly files: readonly AttachedFile[];
}

const ATTACHMENT_TAG_PATTERN =
  /^<attached-(image|file)[ \t]+path="([^"\r\n]*)"(?:[ \t]+name="([^"\r\n]*)")?[ \t]*\/>[ \t]*$/;
const UUID_NAME = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}\.[a-z0-9]+$/i;
/** Matches control characters and bidirectional overrides. */
const UNSAFE_CHARACTERS = /[\p{Cc}\u202A-\u202E\u2066-\u2069]/gu;
const MAX_NAME_LENGTH = 180;

const ENTITIES: Readonly<Record<string, string>> = {
  "&amp;": "&",
  "&quot;": '"',
  "&lt;": "<",
  "&gt;": ">",
  "&#9;": "\t",
  "&#13;": "\r",
  "&#10;": "\n",
};
const ESCAPES = new Map(Object.entries(ENTITIES).map(([entity, character]) => [character, entity]));

/**
 * Extracts the attachment tags, one per line, from a message's text. Lines inside code fences or HTML blocks are always
 * treated as text.
 */
export function extractAttachmentTags(text: string, isTrimmed = true): TaggedText {
  // Fast path: most messages have no tags, and pasted text can be long.
  if (!text.includes("<attached-")) return { display: isTrimmed ? text.trim() : text, images: [], files: [] };
  const images: AttachedFile[] = [];
  const files: AttachedFile[] = [];
  const textLines: string[] = [];
  let block: ProtectedBlock | undefined;
  let isAfterTag = false;
  for (const line of text.split("\n")) {
    const bare = line.replace(/\r$/, "");
    const isGap = isAfterTag && bare === "" && !textLines.at(-1)?.trim(); // skip one of the two blank lines around a removed tag
    if (isGap) continue;
    const tag = block ? undefined : readTag(bare);
    isAfterTag = tag !== undefined;
    if (tag) {
      (tag.kind === "image" ? images : files).push(tag.file);
      continue;
    }
    textLines.push(line);
    if (!block) block = blockOpenedBy(bare);
    else if (closesBlock(block, bare)) block = undefined;
  }
  const display = textLines.join("\n");
  return { display: isTrimmed ? display.trim() : display, images, files };
}

/** Indents every line that would parse as an attachment tag, so that it stays text. */
export function indentTagLines(text: string): string {
  if (!text.includes("<attached-")) return text;
  return text
    .split("\n")
    .map((line) => (ATTACHMENT_TAG_PATTERN.test(line.replace(/\r$/, "")) ? ` ${line}` : line))
    .join("\n");
}

export function escapeTagAttribute(text: string): string {
  return text.replace(/[&"<>\t\r\n]/g, (character) => ESCAPES.get(character) ?? character);
}

function unescapeTagAttribute(text: string): string {
  return text.replace(/&(?:amp|quot|lt|gt|#9|#13|#10);/g, (entity) => ENTITIES[entity] ?? entity);
}

/** The last segment of a POSIX or Windows path. */
export function baseName(path: string): string {
  return path.slice(Math.max(path.lastIndexOf("/"), path.lastIndexOf("\\")) + 1);
}

function readTag(line: string): { readonly kind: string; readonly file: AttachedFile } | undefined {
  const [, kind, escapedPath, name] = ATTACHMENT_TAG_PATTERN.exec(line) ?? [];
  if (!kind || !escapedPath) return undefined;
  const path = unescapeTagAttribute(escapedPath);
  const isPrivate = UUID_NAME.test(baseName(path));
  return { kind, file: { path, name: attachmentDisplayName(path, name), ...(isPrivate && { private: true }) } };
}

function attachmentDisplayName(path: string, name: string | undefined): string {
  const candidates = [name === undefined ? "" : baseName(unescapeTagAttribute(name)), baseName(path)];
  const shown = candidates
    .map((text) => text.replace(UNSAFE_CHARACTERS, " ").replace(/\s+/g, " ").trim())
    .find(Boolean);
  return shortenFileName(shown ?? "Attached file", MAX_NAME_LENGTH);
}
