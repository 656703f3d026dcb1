import { type AttachedFile, baseName } from "@/lib/attachments/attachment-tags";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type MessageRef, messageFilePreviewUrl } from "@/lib/attachments/message-file";
import { translate } from "@/lib/language/translate";
import { isUploadPath } from "../media-kinds";

/** A picture that can be shown. */
export interface ImageRef {
  readonly src: string;
  readonly name: string;
  /** Its path, where the person may save a copy. Pictures of the web are saved where they stand. */
  readonly path?: string;
  /** The web page that it leads to. */
  readonly openUrl?: string;
}

const UPLOADED_IMAGE = /^[a-z\d-]+\.(?:png|jpg|gif|webp)$/i;

/** An attached picture; nothing where it cannot be shown. What a bot attached is read where the bot has it. */
export function imageRefOf({ path, name }: AttachedFile, message?: MessageRef): ImageRef | undefined {
  if (path.startsWith("data:")) return { src: path, name: translate("attach.image"), path: "" };
  const isUpload = isUploadPath(path) || path === baseName(path);
  if (isUpload && UPLOADED_IMAGE.test(baseName(path))) return { src: attachmentUrl(path), name, path };
  return message && !isUpload ? { src: messageFilePreviewUrl(message, path), name, path } : undefined;
}
