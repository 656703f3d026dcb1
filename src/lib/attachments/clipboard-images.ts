import { isSupportedImage } from "./image-attachment";

/** The pictures among what is pasted, of the kinds that messages can carry. */
export function clipboardImages({ items, files }: DataTransfer): readonly File[] {
  const pasted = [...items].filter(isImage).flatMap((item) => item.getAsFile() ?? []);
  const supported = pasted.filter(isSupportedImage);
  return supported.length > 0 ? supported : [...files].filter(isSupportedImage);
}

/** Whether a picture is pasted, be it of a kind that messages can carry or not. */
export function clipboardHasImage({ items, files }: DataTransfer): boolean {
  return [...items].some(isImage) || [...files].some(isSupportedImage);
}

function isImage({ kind, type }: DataTransferItem): boolean {
  return kind === "file" && type.startsWith("image/");
}
