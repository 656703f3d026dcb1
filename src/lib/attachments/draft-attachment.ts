import { z } from "zod";
import type { FileAttachment } from "./file-attachment";
import type { ImageAttachment, PendingImage } from "./image-attachment";
import type { NoteAttachment } from "./note";
import type { PasteAttachment } from "./paste";

export type DraftAttachment = PasteAttachment | FileAttachment | NoteAttachment | ImageAttachment | PendingImage;

const size = z.number().nonnegative();
const id = z.string();

const storedAttachment = z.discriminatedUnion("kind", [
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

/** Parses a draft's stored attachments, dropping invalid ones. */
export function parseStoredAttachments(value: unknown): readonly DraftAttachment[] {
  if (!Array.isArray(value)) return [];
  return value.flatMap((item) => storedAttachment.safeParse(item).data ?? []);
}

/** Whether the attachment is an image that is still uploading. Such images are not persisted. */
export function isPendingImage(attachment: DraftAttachment): attachment is PendingImage {
  return "previewUrl" in attachment;
}
