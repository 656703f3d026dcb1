import { z } from "zod";
import type { FileAttachment } from "./file-attachment";
import type { ImageAttachment, PendingImage } from "./image-attachment";
import type { NoteAttachment } from "./note";
import type { PasteAttachment } from "./paste";

/** What the person has put beside the text of a message that is not sent yet. */
export type DraftAttachment = PasteAttachment | FileAttachment | NoteAttachment | ImageAttachment | PendingImage;

const size = z.number().nonnegative();
const id = z.string();

const keptAttachment = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("paste"), id, size, text: z.string(), lines: z.int().min(1) }),
  z.object({ kind: z.literal("file"), id, size, path: z.string().min(1), name: z.string() }),
  z.object({
    kind: z.literal("note"),
    id,
    size,
    comment: z.string(),
    source: z.string(),
    quote: z.string().optional(),
    imagePath: z.string().optional(),
    imageName: z.string().optional(),
  }),
  z.object({
    kind: z.literal("image"),
    id,
    size,
    path: z.string().min(1),
    name: z.string(),
    mime: z.string().startsWith("image/"),
  }),
]);

/** Reads the attachments that storage has of a draft, without those that are damaged. */
export function readKeptAttachments(value: unknown): readonly DraftAttachment[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((item) => keptAttachment.safeParse(item).data ?? []);
}

/** The picture is still being uploaded. Only this page knows of it. */
export function isPending(attachment: DraftAttachment): attachment is PendingImage {
  return "previewUrl" in attachment;
}
