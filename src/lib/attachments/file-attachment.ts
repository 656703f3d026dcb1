import { z } from "zod";
import { ApiError } from "@/lib/local-api/local-api";
import { uploadType } from "./file-types";
import { postUpload } from "./post-upload";

/** A file that goes with a message. */
export interface FileAttachment {
  readonly kind: "file";
  readonly id: string;
  /** Where it was uploaded to, or where it lies on the person's own computer. */
  readonly path: string;
  readonly name: string;
  /** In bytes. */
  readonly size: number;
}

const LARGEST_FILE = 100 * 1024 * 1024;

const uploadedSchema = z.object({ name: z.string().optional(), path: z.string(), bytes: z.number() });

export function fileAttachment(name: string, path: string, size: number): FileAttachment {
  return { kind: "file", id: crypto.randomUUID(), path, name, size };
}

/** Uploads a document, a recording or a video; null when it is none of them. */
export async function uploadFileAttachment(file: File): Promise<FileAttachment | null> {
  const type = uploadType(file);
  if (!type) return null;
  if (file.size > LARGEST_FILE) throw new ApiError(`${file.name} exceeds 100 MB`, 413);
  const query = new URLSearchParams({ name: file.name, uploadId: crypto.randomUUID() });
  const answer = uploadedSchema.safeParse(await postUpload(`/api/files?${query}`, file, type));
  if (!answer.success) throw new Error("upload returned an invalid response");
  const { name = file.name, path, bytes } = answer.data;
  return fileAttachment(name, path, bytes);
}
