import { isSupportedImage } from "./image-attachment";

/**
 * Whether to paste the clipboard's text rather than its image. Spreadsheets add an image of the copied cells to the
 * text, while a copied image may come with its file name or with HTML that only refers to it.
 */
export function shouldPasteText(pasted: DataTransfer): boolean {
  const text = pasted.getData("text/plain").trim();
  if (text === "") return false;
  if (text.includes("\t")) return true;
  const { body } = new DOMParser().parseFromString(pasted.getData("text/html"), "text/html");
  return body.textContent.trim() !== "";
}

/** The pasted images that have a supported type. */
export function clipboardImages({ items, files }: DataTransfer): readonly File[] {
  const pasted = [...items].filter(isImage).flatMap((item) => item.getAsFile() ?? []);
  const supported = pasted.filter(isSupportedImage);
  return supported.length > 0 ? supported : [...files].filter(isSupportedImage);
}

/** Whether the clipboard has an image, even one of an unsupported type. */
export function hasClipboardImage({ items, files }: DataTransfer): boolean {
  return [...items].some(isImage) || [...files].some(isSupportedImage);
}

function isImage({ kind, type }: DataTransferItem): boolean {
  return kind === "file" && type.startsWith("image/");
}
