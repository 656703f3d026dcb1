import { base64Size, decodeBase64 } from "@shared/values/base64";
import { saveFile } from "@/lib/files/save-file";
import type { WorkspaceFile } from "@/lib/workspace/workspace-file";
import { lastPathSegment } from "./workspace-paths";

export const BYTES_TYPE = "application/octet-stream";

export function fileBytes({ content = "", encoding }: WorkspaceFile): Uint8Array<ArrayBuffer> {
  return encoding === "base64" ? decodeBase64(content) : new TextEncoder().encode(content);
}

/** In bytes. */
export function fileSize({ content = "", encoding }: WorkspaceFile): number {
  return encoding === "base64" ? base64Size(content) : new Blob([content]).size;
}

export function downloadOpenFile(file: WorkspaceFile): void {
  saveFile(new Blob([fileBytes(file)], { type: file.mimeType ?? BYTES_TYPE }), lastPathSegment(file.path));
}
