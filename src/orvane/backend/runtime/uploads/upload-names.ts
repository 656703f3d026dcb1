import { shortenFileName } from "@/lib/files/shorten-file-name";
import { typedFileName } from "@/lib/files/typed-file-name";

/** The image types that can be attached, with their file extensions. */
export const IMAGE_MIME_EXTENSIONS: ReadonlyMap<string, string> = new Map([
  ["image/png", "png"],
  ["image/jpeg", "jpg"],
  ["image/jpg", "jpg"],
  ["image/gif", "gif"],
  ["image/webp", "webp"],
]);

const MAX_NAME_LENGTH = 120;

/** Converts a file name to one that is valid on every operating system and can be typed. */
export function sanitizeUploadName(name: string): string {
  const safe = typedFileName(name)
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, "_")
    .trim();
  return shortenFileName(safe, MAX_NAME_LENGTH) || "file";
}

/** Extracts the image name from an `/api/attachments/` URL; undefined for any other URL. */
export function attachmentNameFromUrl(url: string): string | undefined {
  return /^\/api\/attachments\/([a-z\d-]+\.(?:png|jpg|gif|webp))$/i.exec(url)?.[1];
}
