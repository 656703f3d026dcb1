/** A long text that stands beside the message instead of in it. */
export interface PasteAttachment {
  readonly kind: "paste";
  readonly id: string;
  readonly text: string;
  /** In bytes. */
  readonly size: number;
  readonly lines: number;
}

const LONG_LENGTH = 900;
const LONG_LINES = 12;

/** Whether a pasted text would crowd out what the person writes. */
export function isLongPaste(text: string): boolean {
  return text.length >= LONG_LENGTH || countLines(text) >= LONG_LINES;
}

export function pasteAttachment(text: string): PasteAttachment {
  const size = new TextEncoder().encode(text).length;
  return { kind: "paste", id: crypto.randomUUID(), text, size, lines: countLines(text) };
}

function countLines(text: string): number {
  let lines = 1;
  for (let end = text.indexOf("\n"); end >= 0; end = text.indexOf("\n", end + 1)) lines += 1;
  return lines;
}

/** The pasted text as the bot reads it. */
export function pasteBlock(text: string, index: number): string {
  return `<pasted-text index="${index}">\n${text}\n</pasted-text>`;
}

/** The text of a message as people read it, where what was pasted needs no marks. */
export function withoutPasteMarks(text: string): string {
  return text.replace(/^<(?:pasted-text index="\d+"|\/pasted-text)>(?:\n|$)/gm, "");
}

/** A text with a pasted one below it. */
export function withPastedText(text: string, pasted: string): string {
  if (!text) return pasted;
  return text.endsWith("\n") ? `${text}${pasted}` : `${text}\n\n${pasted}`;
}
