import { isSupportedImage } from "./image-attachment";

/** The pasted images that have a supported type. */
export function clipboardImages({ items, files }: DataTransfer): readonly File[] {
  const pasted = [...items].filter(isImage).flatMap((item) => item.getAsFile() ?? []);
  const supported = pasted.filter(isSupportedImage);
  return supported.length > 0 ? supported : [...files].filter(isSupportedImage);
}

/** Whether the clipboard has an image, even one of an unsupported type. */
export function clipboardHasImage({ items, files }: DataTransfer): boolean {
  return [...items].some(isImage) || [...files].some(isSupportedImage);
}

function isImage({ kind, type }: DataTransferItem): boolean {
  return kind === "file" && type.startsWith("image/");
}
