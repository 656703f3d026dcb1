import type { PromptPicture } from "@shared/design-agent/turns";

/** An image that is attached to a prompt or shown in a reply. */
export interface PromptImage extends PromptPicture {
  /** The complete data URL, for display. */
  readonly preview: string;
  readonly name: string;
}

export const MAX_ATTACHMENTS = 6;
export const ATTACHABLE_TYPES = ["image/png", "image/jpeg", "image/webp", "image/gif"];
const MAX_IMAGE_BYTES = 5 * 1024 * 1024;

/**
 * Reads image files. Files in other formats and files that are too large are skipped. Rejects if a file cannot be read.
 */
export function readImageFiles(files: readonly File[]): Promise<PromptImage[]> {
  const images = files.filter(({ type, size }) => ATTACHABLE_TYPES.includes(type) && size <= MAX_IMAGE_BYTES);
  return Promise.all(images.map(async (file) => toPromptImage(await readAsDataUrl(file), file.name || "Image")));
}

/** Throws if the shell would not accept one of the images in a prompt. */
export function requireSupportedImages(images: readonly PromptImage[]): void {
  for (const { data, mimeType, name } of images) {
    const subject = name ? `“${name}”` : "That picture";
    if (!ATTACHABLE_TYPES.includes(mimeType)) throw new Error(`The agent can't read ${mimeType} pictures`);
    if (data.length > (MAX_IMAGE_BYTES / 3) * 4 + 4)
      throw new Error(`${subject} is over 5 MB, too large for the agent`);
  }
}

export function toPromptImage(preview: string, name: string): PromptImage {
  const [, mimeType, data] = /^data:([^;,]+);base64,(.*)$/s.exec(preview) ?? [];
  if (!mimeType || data === undefined) throw new Error("Not a picture");
  return { data, mimeType, preview, name };
}

function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
