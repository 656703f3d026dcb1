import { z } from "zod";
import { ApiError } from "@/lib/local-api/local-api";
import { baseType } from "./file-types";
import { postUpload } from "./post-upload";

/** A picture that has been uploaded for a message. */
export interface ImageAttachment {
  readonly kind: "image";
  readonly id: string;
  readonly path: string;
  readonly name: string;
  /** In bytes. */
  readonly size: number;
  readonly mime: string;
}

/** A picture that is being uploaded. */
export interface PendingImage extends ImageAttachment {
  readonly path: "";
  /** Shows the picture as the page has it. Whoever takes the attachment away revokes it. */
  readonly previewUrl: string;
}

const EXTENSIONS: ReadonlyMap<string, string> = new Map([
  ["image/png", ".png"],
  ["image/jpeg", ".jpg"],
  ["image/gif", ".gif"],
  ["image/webp", ".webp"],
]);
const LARGEST_IMAGE = 10 * 1024 * 1024;

const uploadedSchema = z.object({ path: z.string(), mime: z.string(), bytes: z.number() });

export function isSupportedImage(file: Blob): boolean {
  return EXTENSIONS.has(baseType(file.type));
}

/** Stands for a picture until it is uploaded. Fails when it is too large. */
export function pendingImageAttachment(file: File): PendingImage {
  checkSize(file);
  return {
    kind: "image",
    id: crypto.randomUUID(),
    path: "",
    name: file.name || "image",
    size: file.size,
    mime: baseType(file.type),
    previewUrl: URL.createObjectURL(file),
  };
}

/** Uploads a picture; null when it is of a kind that messages cannot carry. */
export async function uploadImageAttachment(file: File): Promise<ImageAttachment | null> {
  if (!isSupportedImage(file)) return null;
  checkSize(file);
  const uploaded = await postUpload(`/api/attachments?uploadId=${crypto.randomUUID()}`, file, file.type);
  const answer = uploadedSchema.safeParse(uploaded);
  if (!answer.success) throw new Error("upload returned an invalid response");
  const { path, mime, bytes } = answer.data;
  const name = imageAttachmentName(file.name, path, mime);
  return { kind: "image", id: crypto.randomUUID(), path, name, size: bytes, mime };
}

/** The file's own name with the ending of what was stored, which may be of another type. */
export function imageAttachmentName(fileName: string, storedPath: string, storedType: string): string {
  const extension = EXTENSIONS.get(storedType);
  if (!extension || !storedPath.endsWith(extension)) throw new Error("upload returned invalid image metadata");
  const [name = ""] = /[^\\/]*$/.exec(fileName) ?? [];
  const stem = name
    .trim()
    .replace(/(?<=.)\.[^.]*$/, "")
    .trim();
  return `${stem || "pasted image"}${extension}`;
}

function checkSize({ name, size }: File): void {
  if (size > LARGEST_IMAGE) throw new ApiError(`${name} exceeds 10 MB`, 413);
}
