import { z } from "zod";
import { ApiError } from "@/lib/local-api/local-api";
import { uploadType } from "./file-types";
import { postUpload } from "./post-upload";

export interface FileAttachment {
  readonly kind: "file";
  readonly id: string;
  /** The upload's path, or the file's path on the user's own computer. */
  readonly path: string;
  readonly name: string;
  /** The file's size in bytes. */
  readonly size: number;
}

const FILE_SIZE_LIMIT = 100 * 1024 * 1024;

const uploadedSchema = z.object({ name: z.string().optional(), path: z.string(), bytes: z.number() });

export function fileAttachment(name: string, path: string, size: number): FileAttachment {
  return { kind: "file", id: crypto.randomUUID(), path, name, size };
}

/** Uploads a document, text, audio or video file. Returns null for any other type. */
export async function uploadFileAttachment(file: File): Promise<FileAttachment | null> {
  const type = await uploadType(file);
  if (!type) return null;
  if (file.size > FILE_SIZE_LIMIT) throw new ApiError(`${file.name} exceeds 100 MB`, 413);
  const query = new URLSearchParams({ name: file.name, uploadId: crypto.randomUUID() });
  const parsed = uploadedSchema.safeParse(await postUpload(`/api/files?${query}`, file, type));
  if (!parsed.success) throw new Error("upload returned an invalid response");
  const { name = file.name, path, bytes } = parsed.data;
  return fileAttachment(name, path, bytes);
}
