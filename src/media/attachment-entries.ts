import type { AttachedFile } from "@/lib/attachments/attachment-tags";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type MessageRef, messageFilePreviewUrl } from "@/lib/attachments/message-file";
import { canShowInFolder, referredPath } from "@/lib/links/local-path";
import type { MessageFile } from "./files/saved-file-chip";
import { type ImageRef, imageRefOf } from "./images/image-ref";
import { isAudioPath, isUploadedVideoPath, isUploadPath, isVideoPath } from "./media-kinds";

/** An attachment, classified by how it is shown. The user's audio and video uploads play inline. */
export type AttachmentEntry =
  | { readonly kind: "image"; readonly path: string; readonly image: ImageRef }
  | {
      readonly kind: "audio" | "uploaded-video";
      readonly path: string;
      readonly file: MessageFile;
      readonly src: string;
    }
  | { readonly kind: "file"; readonly path: string; readonly file: MessageFile }
  | { readonly kind: "video"; readonly path: string; readonly file: MessageFile; readonly message: MessageRef };

/** Classifies a message's images and files, deduplicated by normalised path. */
export function attachmentEntries(
  images: readonly AttachedFile[],
  files: readonly MessageFile[],
  message: MessageRef | undefined,
): AttachmentEntry[] {
  const entries = new Map<string, AttachmentEntry>();
  const addEntry = (file: MessageFile, entryOf: (path: string) => AttachmentEntry) => {
    const path = pathOf(file);
    if (!entries.has(path)) entries.set(path, entryOf(path));
  };
  for (const file of images) {
    addEntry(file, (path) => {
      const image = imageRefOf(file, message);
      return image ? { kind: "image", path, image } : { kind: "file", path, file };
    });
  }
  for (const file of files) addEntry(file, (path) => fileEntry(path, file, message));
  return [...entries.values()];
}

function fileEntry(path: string, file: MessageFile, message: MessageRef | undefined): AttachmentEntry {
  const { linked } = file;
  // A linked file may be the bot's own and of any size, even in the uploads folder, so fetch it through the message.
  const src = linked && message ? messageFilePreviewUrl(message, file.path) : attachmentUrl(path, message?.threadId);
  if (isUploadPath(path) && isAudioPath(path)) return { kind: "audio", path, file, src };
  if (isUploadedVideoPath(path) && !linked) return { kind: "uploaded-video", path, file, src };
  const isFetchable = (file.private || linked) && !canShowInFolder(path);
  return message && isFetchable && isVideoPath(path)
    ? { kind: "video", path, file, message }
    : { kind: "file", path, file };
}

/** The file's path. An attachment's path is literal, but a link's path is a URL and must be decoded. */
function pathOf({ path, linked }: MessageFile): string {
  return linked || /^file:/i.test(path) ? referredPath(path) : path;
}
