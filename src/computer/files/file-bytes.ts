import { saveFile } from "@/lib/files/save-file";
import type { WorkspaceFile } from "@/lib/workspace/workspace-file";
import { lastPathSegment } from "./workspace-paths";

export const BYTES_TYPE = "application/octet-stream";

export function fileBytes({ content = "", encoding }: WorkspaceFile): Uint8Array<ArrayBuffer> {
  if (encoding !== "base64") return new TextEncoder().encode(content);
  const binary = atob(content);
  const bytes = new Uint8Array(binary.length);
  // A plain loop: `Uint8Array.from` with a callback takes many seconds for 100 MB.
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

/** In bytes. */
export function fileSize({ content = "", encoding }: WorkspaceFile): number {
  if (encoding !== "base64") return new Blob([content]).size;
  const padding = content.slice(-2).replace(/[^=]/g, "").length;
  return Math.floor((content.length * 3) / 4) - padding;
}

export function downloadOpenFile(file: WorkspaceFile): void {
  saveFile(new Blob([fileBytes(file)], { type: file.mimeType ?? BYTES_TYPE }), lastPathSegment(file.path));
}
