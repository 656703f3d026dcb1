import { z } from "zod";
import { ApiError } from "@/lib/local-api/local-api";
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
  /** The picture as this page has it. */
  readonly previewUrl?: string;
}

/** A picture that is on its way. */
export interface PendingImage extends Omit<ImageAttachment, "path"> {
  readonly path: "";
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

/** Uploads a picture; null when it is of a kind that messages cannot carry. */
export async function uploadImageAttachment(file: File): Promise<ImageAttachment | null> {
  if (!isSupportedImage(file)) return null;
  if (file.size > LARGEST_IMAGE) throw new ApiError(`${file.name} exceeds 10 MB`, 413);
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

function baseType(type: string): string {
  return (type.split(";")[0] ?? "").trim().toLowerCase();
}
