/** The pictures that can be attached, and the extension that each gets. */
export const IMAGE_MIME_EXTENSIONS: ReadonlyMap<string, string> = new Map([
  ["image/png", "png"],
  ["image/jpeg", "jpg"],
  ["image/jpg", "jpg"],
  ["image/gif", "gif"],
  ["image/webp", "webp"],
]);

const LONGEST_NAME = 120;

/** A name that every system takes as one file's. Of a long one the end stays, with the extension. */
export function sanitizeUploadName(name: string): string {
  const safe = name.replace(/[\\/:*?"<>|\p{Cc}]/gu, "_").trim();
  return safe.slice(-LONGEST_NAME) || "file";
}

/** The name of the attached picture at an address of this app. */
export function attachmentNameFromUrl(url: string): string | undefined {
  return /^\/api\/attachments\/([a-z\d-]+\.(?:png|jpg|gif|webp))$/i.exec(url)?.[1];
}
