import { utf8ByteLength } from "@/lib/text/utf8";
import { countLines } from "../text/count-lines";

/** A long pasted text that is attached instead of inserted into the text field. */
export interface PasteAttachment {
  readonly kind: "paste";
  readonly id: string;
  readonly text: string;
  /** The text's size in bytes. */
  readonly size: number;
  readonly lines: number;
}

const LONG_PASTE_CHARS = 900;
const LONG_PASTE_LINES = 12;

/** Whether pasted text is long enough to become an attachment. */
export function isLongPaste(text: string): boolean {
  return text.length >= LONG_PASTE_CHARS || countLines(text) >= LONG_PASTE_LINES;
}

export function pasteAttachment(text: string): PasteAttachment {
  const size = utf8ByteLength(text);
  return { kind: "paste", id: crypto.randomUUID(), text, size, lines: countLines(text) };
}

/** Wraps pasted text in tags for the prompt. */
export function pasteBlock(text: string, index: number): string {
  return `<pasted-text index="${index}">\n${text}\n</pasted-text>`;
}

/** Removes the `<pasted-text>` tags from a message. Use it wherever the text is shown to or copied by a user. */
export function withoutPasteMarks(text: string): string {
  return text.replace(/^<(?:pasted-text index="\d+"|\/pasted-text)>(?:\n|$)/gm, "");
}

/** Replaces each pasted text in a message, and removes its tags. */
export function replacePastes(text: string, replace: (pasted: string) => string): string {
  return withoutPasteMarks(
    text.replace(/^<pasted-text index="\d+">\n(.*?)\n<\/pasted-text>$/gms, (_, pasted) => replace(pasted)),
  );
}

/** Appends pasted text below `text`. */
export function appendPastedText(text: string, pasted: string): string {
  if (!text) return pasted;
  return text.endsWith("\n") ? `${text}${pasted}` : `${text}\n\n${pasted}`;
}
