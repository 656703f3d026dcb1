import { base64DecodedLength, decodeBase64 } from "@shared/values/base64";
import { decodeText } from "@shared/values/decode-text";
import { saveFile } from "@/lib/files/save-file";
import type { WorkspaceFile } from "@/lib/workspace/workspace-file";
import { type FileKind, fileKindOf } from "../previews/file-kinds";
import { lastPathSegment } from "./workspace-paths";

export const BYTES_TYPE = "application/octet-stream";
/** Files of these kinds are never treated as text, although a PDF may consist of text characters only. */
const MEDIA: readonly FileKind[] = ["image", "pdf", "video", "audio"];

export function fileBytes({ content = "", encoding }: WorkspaceFile): Uint8Array<ArrayBuffer> {
  return encoding === "base64" ? decodeBase64(content) : new TextEncoder().encode(content);
}

/**
 * Adds the text of a file that the computer sent as bytes because it is not UTF-8. Other files are returned unchanged.
 */
export function withText(file: WorkspaceFile): WorkspaceFile {
  const isMedia = MEDIA.includes(fileKindOf(lastPathSegment(file.path))) || file.mimeType?.startsWith("image/");
  if (file.encoding !== "base64" || isMedia) return file;
  const content = decodeText(fileBytes(file));
  return content === undefined ? file : { ...file, type: "text", encoding: undefined, content };
}

/** In bytes. */
export function fileSize({ content = "", encoding }: WorkspaceFile): number {
  return encoding === "base64" ? base64DecodedLength(content) : new Blob([content]).size;
}

export function downloadOpenFile(file: WorkspaceFile): void {
  saveFile(new Blob([fileBytes(file)], { type: file.mimeType ?? BYTES_TYPE }), lastPathSegment(file.path));
}
