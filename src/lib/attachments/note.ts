import { oneLine } from "@shared/values/one-line";
import { utf8ByteLength } from "@/lib/text/utf8";

/** The user's comment on a passage of a reply or file, or on a region of an image. It is attached to a draft. */
export interface NoteAttachment {
  readonly kind: "note";
  readonly id: string;
  /** Tells the bot what the comment refers to, such as "the reply". */
  readonly source: string;
  readonly comment: string;
  readonly quote?: string;
  /** The path of the uploaded snapshot of the commented region. */
  readonly imagePath?: string;
  readonly imageName?: string;
  /** The snapshot's size in bytes. */
  readonly size: number;
}

export function noteAttachment(note: Omit<NoteAttachment, "kind" | "id" | "size">): NoteAttachment {
  const comment = note.comment.trim();
  const size = utf8ByteLength(`${note.quote ?? ""}${comment}`);
  return { ...note, comment, size, kind: "note", id: crypto.randomUUID() };
}

/** Formats the note as text for the prompt. */
export function noteText({ source, comment, quote = "", imagePath }: NoteAttachment): string {
  const subject = oneLine(source); // A file name can contain line breaks.
  const header = imagePath ? `💬 On a region of ${subject} (snapshot attached):` : `💬 On ${subject}:`;
  const lines = quote.trim() === "" ? [] : quote.trim().split(/\r?\n/);
  return [header, ...lines.map((line) => `> ${line}`), comment].filter((part) => part !== "").join("\n");
}
