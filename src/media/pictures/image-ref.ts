import { type AttachedFile, baseName } from "@/lib/attachments/attachment-tags";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type MessageRef, messageFilePreviewUrl } from "@/lib/attachments/message-file";
import { downloadFileName } from "@/lib/files/download-name";
import { translate } from "@/lib/language/translate";
import { isUploadPath } from "../media-kinds";

/** A picture that can be shown. */
export interface ImageRef {
  readonly src: string;
  readonly name: string;
  /** What a saved copy is called. Pictures of the web have none: they are saved where they stand. */
  readonly saveName?: string;
  /** The web page that it leads to. */
  readonly openUrl?: string;
}

const UPLOADED_IMAGE = /^[a-z\d-]+\.(?:png|jpg|gif|webp)$/i;

/** An attached picture; nothing where it cannot be shown. What a bot attached is read where the bot has it. */
export function imageRefOf({ path, name }: AttachedFile, message?: MessageRef): ImageRef | undefined {
  const mime = /^data:([^;,]+)/.exec(path)?.[1];
  if (mime) return { src: path, name: translate("attach.image"), saveName: downloadFileName({ name: "image", mime }) };
  const isUpload = isUploadPath(path) || path === baseName(path);
  const saveName = downloadFileName({ name, path });
  if (isUpload && UPLOADED_IMAGE.test(baseName(path))) return { src: attachmentUrl(path), name, saveName };
  return message && !isUpload ? { src: messageFilePreviewUrl(message, path), name, saveName } : undefined;
}
