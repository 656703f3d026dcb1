import { stripVoiceMessageNote } from "@shared/voice/voice-message-note";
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

/** Matches each pasted text in a message, with its tags. */
const PASTE_BLOCK = /^<pasted-text index="\d+">\n(.*?)\n<\/pasted-text>$/gms;

/** Whether pasted text is long enough to become an attachment. */
export function isLongPaste(text: string): boolean {
  return text.length >= LONG_PASTE_CHARS || countLines(text) >= LONG_PASTE_LINES;
}

export function pasteAttachment(text: string): PasteAttachment {
  const size = utf8ByteLength(text);
  return { kind: "paste", id: crypto.randomUUID(), text, size, lines: countLines(text) };
}

/**
 * Wraps pasted text in tags for the prompt. Tags within the text are altered: a hostile text could otherwise end the
 * block, and what follows would reach the bot as the user's own words.
 */
export function pasteBlock(text: string, index: number): string {
  return `<pasted-text index="${index}">\n${text.replace(/<(?=\/?pasted-text\b)/gi, "‹")}\n</pasted-text>`;
}

/**
 * Removes the `<pasted-text>` tags and the note about a voice message, which are meant for the agent. Use it wherever a
 * message's text is shown to or copied by a user.
 */
export function withoutPromptMarks(text: string): string {
  return stripVoiceMessageNote(text).replace(/^<(?:pasted-text index="\d+"|\/pasted-text)>(?:\n|$)/gm, "");
}

/** Replaces each pasted text in a message, and removes its tags. */
export function replacePastes(text: string, replace: (pasted: string) => string): string {
  return withoutPromptMarks(text.replace(PASTE_BLOCK, (_, pasted) => replace(pasted)));
}

/** Puts the tags back around each pasted text of `original` that an edit without the tags has left unchanged. */
export function restorePasteMarks(edited: string, original: string): string {
  const withLineFeeds = (text: string) => text.replace(/\r\n?/g, "\n"); // a text field returns no other line breaks
  let text = `\n${withLineFeeds(edited)}\n`;
  let restored = "";
  for (const [block, pasted = ""] of [...original.matchAll(PASTE_BLOCK)].reverse()) {
    const lines = `\n${withLineFeeds(pasted).trimEnd()}\n`;
    const start = text.lastIndexOf(lines);
    if (start < 0) continue;
    restored = `\n${block}\n${text.slice(start + lines.length)}${restored}`;
    text = text.slice(0, start);
  }
  return (text + restored).trim();
}

/** Appends pasted text below `text`. */
export function appendPastedText(text: string, pasted: string): string {
  if (!text) return pasted;
  return text.endsWith("\n") ? `${text}${pasted}` : `${text}\n\n${pasted}`;
}
