import { type AttachedFile, baseName } from "@/lib/attachments/attachment-tags";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type MessageRef, messageFilePreviewUrl } from "@/lib/attachments/message-file";
import { downloadFileName } from "@/lib/files/download-name";
import { translate } from "@/lib/language/translate";
import { isUploadPath } from "../media-kinds";

export interface ImageRef {
  readonly src: string;
  readonly name: string;
  /** The download's file name. External images have none and get no download button. */
  readonly saveName?: string;
  /** The web page that "Open original" opens. */
  readonly openUrl?: string;
}

const UPLOADED_IMAGE = /^[a-z\d-]+\.(?:png|jpg|gif|webp)$/i;

/**
 * Resolves an attached image to a URL, or undefined if it cannot be shown. A bot's images are fetched from its
 * computer.
 */
export function imageRefOf({ path, name }: AttachedFile, message?: MessageRef): ImageRef | undefined {
  const mime = /^data:([^;,]+)/.exec(path)?.[1];
  if (mime) return { src: path, name: translate("attach.image"), saveName: downloadFileName({ name: "image", mime }) };
  const isUpload = isUploadPath(path) || path === baseName(path);
  const saveName = downloadFileName({ name, path });
  if (isUpload && UPLOADED_IMAGE.test(baseName(path))) return { src: attachmentUrl(path), name, saveName };
  return message && !isUpload ? { src: messageFilePreviewUrl(message, path), name, saveName } : undefined;
}
