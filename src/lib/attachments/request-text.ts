import { escapeTagAttribute, extractAttachmentTags, indentTagLines, type TaggedText } from "./attachment-tags";
import type { DraftAttachment } from "./draft-attachment";
import { noteText } from "./note";
import { pasteBlock, replacePastes } from "./paste";

/** The prompt form of one attachment: its text, then the tag line that names its file. */
interface AttachmentText {
  readonly words: string;
  readonly tag: string;
}

/** Joins the text and attachments into one prompt. `extractAttachmentTags` parses them back for display. */
export function composeRequestText(text: string, attachments: readonly DraftAttachment[]): string {
  const parts = [{ words: text.trim(), tag: "" }, ...attachments.map(toRequestPart)];
  const tags = parts.map(({ tag }) => tag);
  const usual = joinParagraphs(parts.flatMap(({ words, tag }) => [words, tag]));
  if (parsesToAttachments(usual, joinParagraphs(tags))) return usual;
  // The user's text opens a code block that would hide the tags, or contains a line that looks like a tag. Put the real
  // tags first.
  return joinParagraphs([...tags, ...parts.map(({ words }) => indentTagLines(words))]);
}

/**
 * Returns the user's own words in a composed prompt. Removes attachments, pasted texts, passages that comments quote,
 * the conversation before a branch, and the transcript of a meeting.
 */
export function ownWords(requestText: string): string {
  const { display } = extractAttachmentTags(replacePastes(requestText, () => ""));
  const typed = display.replace(/^💬 .*:(?:\n|$)(?:> .*(?:\n|$))*/gmu, "");
  return ["earlier", "transcript"].reduce(withoutElement, typed);
}

/**
 * Splits a message at its quotes: the passages on which it comments, and the conversation before a branch. Returns the
 * user's own words, the beginning of the first quote, its rest, the user's words about it, and so on.
 */
export function splitAtQuotes(text: string): readonly string[] {
  return text.split(
    /(^(?:💬 .*:\n> |<earlier>\n).{0,100})((?<=^<earlier>\n.*)[\s\S]*?(?=\n<\/earlier>)|.*(?:\n> .*)*)/mu,
  );
}

function withoutElement(text: string, tag: string): string {
  const start = text.indexOf(`<${tag}>\n`);
  const end = text.lastIndexOf(`\n</${tag}>`);
  return start >= 0 && end > start ? text.slice(0, start) + text.slice(end) : text;
}

function toRequestPart(attachment: DraftAttachment, index: number): AttachmentText {
  switch (attachment.kind) {
    case "paste":
      return { words: pasteBlock(attachment.text, index + 1), tag: "" };
    case "note": {
      const { imagePath, imageName = "snapshot.png" } = attachment;
      return { words: noteText(attachment), tag: imagePath ? attachmentTag("image", imagePath, imageName) : "" };
    }
    case "image":
    case "file":
      return { words: "", tag: attachmentTag(attachment.kind, attachment.path, attachment.name) };
  }
}

export function attachmentTag(kind: "image" | "file", path: string, name: string): string {
  return `<attached-${kind} path="${escapeTagAttribute(path)}" name="${escapeTagAttribute(name)}" />`;
}

/** Whether parsing `text` yields exactly the attachments in `tags`. */
function parsesToAttachments(text: string, tags: string): boolean {
  if (!text.includes("<attached-")) return true;
  const attachmentsJson = ({ images, files }: TaggedText) => JSON.stringify([images, files]);
  return attachmentsJson(extractAttachmentTags(text)) === attachmentsJson(extractAttachmentTags(tags));
}

function joinParagraphs(parts: readonly string[]): string {
  return parts.filter(Boolean).join("\n\n");
}
