/** A comment on a passage or a region that a bot showed, ready to be sent with a message. */
export interface NoteAttachment {
  readonly kind: "note";
  readonly id: string;
  /** What the comment is about, in words for the bot. */
  readonly source: string;
  readonly comment: string;
  readonly quote?: string;
  /** An uploaded picture of the region. */
  readonly imagePath?: string;
  readonly imageName?: string;
  /** In bytes. */
  readonly size: number;
}

export function noteAttachment(note: Omit<NoteAttachment, "kind" | "id" | "size">): NoteAttachment {
  const comment = note.comment.trim();
  const size = new TextEncoder().encode(`${note.quote ?? ""}${comment}`).length;
  return { ...note, comment, size, kind: "note", id: crypto.randomUUID() };
}

/** The note as the bot reads it. */
export function noteText({ source, comment, quote = "", imagePath }: NoteAttachment): string {
  const header = imagePath ? `💬 On a region of ${source} (snapshot attached):` : `💬 On ${source}:`;
  const lines = quote.trim() === "" ? [] : quote.trim().split(/\r?\n/);
  return [header, ...lines.map((line) => `> ${line}`), comment].filter((part) => part !== "").join("\n");
}
