import { z } from "zod";
import { ApiError } from "@/lib/local-api/local-api";
import { baseType } from "./file-types";
import { postUpload } from "./post-upload";

export interface ImageAttachment {
  readonly kind: "image";
  readonly id: string;
  readonly path: string;
  readonly name: string;
  /** The image's size in bytes. */
  readonly size: number;
  readonly mime: string;
}

/** An image that is still uploading. */
export interface PendingImage extends ImageAttachment {
  readonly path: "";
  /** An object URL of the local file. The code that removes the attachment must revoke it. */
  readonly previewUrl: string;
}

const UPLOADED_IMAGE_EXTENSIONS: ReadonlyMap<string, string> = new Map([
  ["image/png", ".png"],
  ["image/jpeg", ".jpg"],
  ["image/gif", ".gif"],
  ["image/webp", ".webp"],
]);
const IMAGE_SIZE_LIMIT = 10 * 1024 * 1024;

const uploadedSchema = z.object({ path: z.string(), mime: z.string(), bytes: z.number() });

export function isSupportedImage(file: Blob): boolean {
  return UPLOADED_IMAGE_EXTENSIONS.has(baseType(file.type));
}

/** Creates the placeholder shown while an image uploads. Throws if the image is too large. */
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

/** Uploads an image. Returns null for an unsupported type. */
export async function uploadImageAttachment(file: File): Promise<ImageAttachment | null> {
  if (!isSupportedImage(file)) return null;
  checkSize(file);
  const uploaded = await postUpload(`/api/attachments?uploadId=${crypto.randomUUID()}`, file, file.type);
  const parsed = uploadedSchema.safeParse(uploaded);
  if (!parsed.success) throw new Error("upload returned an invalid response");
  const { path, mime, bytes } = parsed.data;
  const name = uploadedImageName(file.name, path, mime);
  return { kind: "image", id: crypto.randomUUID(), path, name, size: bytes, mime };
}

/** The file's name with the stored image's extension, since the stored type may differ. */
export function uploadedImageName(fileName: string, storedPath: string, storedType: string): string {
  const extension = UPLOADED_IMAGE_EXTENSIONS.get(storedType);
  if (!extension || !storedPath.endsWith(extension)) throw new Error("upload returned invalid image metadata");
  const [name = ""] = /[^\\/]*$/.exec(fileName) ?? [];
  const stem = name
    .trim()
    .replace(/(?<=.)\.[^.]*$/, "")
    .trim();
  return `${stem || "pasted image"}${extension}`;
}

function checkSize({ name, size }: File): void {
  if (size > IMAGE_SIZE_LIMIT) throw new ApiError(`${name} exceeds 10 MB`, 413);
}
