import { ignored } from "@shared/errors/ignored";
import { attachFiles } from "@/lib/attachments/attach-files";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type DraftAttachment, isPendingImage } from "@/lib/attachments/draft-attachment";
import { pendingImageAttachment, uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { UPLOADS_DIR } from "@/lib/attachments/uploads-folder";
import { desktopBridge } from "@/lib/bridge/bridge";
import { setAttachNotice, whileAttaching } from "@/lib/drafts/attaching";
import { addDraftAttachments, editDraft, readDraft, replaceDraftAttachment } from "@/lib/drafts/drafts";
import { loadAvatarImage } from "@/lib/images/avatar-image";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ComputerExecution } from "@/lib/records/computer";

/**
 * Adds the files to a draft, even if the user switches threads meanwhile. Rejected files are listed in the draft's
 * notice.
 */
export async function attachToDraft(
  draftId: string,
  files: readonly File[],
  { imagesError, execution }: { readonly imagesError?: string; readonly execution?: ComputerExecution },
): Promise<void> {
  setAttachNotice(draftId, null);
  await whileAttaching(draftId, async (attaching) => {
    const localPathOf = await localPathsFor(execution).catch(ignored("the files are uploaded instead"));
    const takeImage = imagesError ? undefined : (file: File) => attachImage(attaching.draftId, file);
    const { attachments, notice } = await attachFiles(files, { takeImage, imagesError, localPathOf });
    addDraftAttachments(attaching.draftId, attachments);
    if (notice) setAttachNotice(attaching.draftId, notice);
  });
}

/** Adds an image to the draft with a local preview, then uploads it. On failure it removes the image and rethrows. */
export async function attachImage(draftId: string, file: File): Promise<void> {
  const pending = pendingImageAttachment(file);
  addDraftAttachments(draftId, [pending]);
  try {
    const uploaded = await uploadImageAttachment(file);
    // Preload the uploaded image so that the chip does not flicker when it replaces the local preview.
    if (uploaded) await loadAvatarImage(attachmentUrl(uploaded.path)).catch(ignored("the chip loads the image itself"));
    const isWanted = replaceDraftAttachment(pending.id, uploaded && { ...uploaded, id: pending.id });
    if (uploaded && !isWanted) discardUpload(uploaded.path);
  } catch (error) {
    replaceDraftAttachment(pending.id, null);
    throw error;
  } finally {
    URL.revokeObjectURL(pending.previewUrl);
  }
}

/** Removes an attachment from the draft, including one whose upload is still running. */
export function removeAttachment(draftId: string, attachment: DraftAttachment): void {
  if (isPendingImage(attachment)) URL.revokeObjectURL(attachment.previewUrl);
  else if ("path" in attachment) discardUpload(attachment.path);
  const { attachments } = readDraft(draftId);
  editDraft(draftId, { attachments: attachments.filter(({ id }) => id !== attachment.id) });
}

/** Deletes a stored upload to free its space and its file name. */
function discardUpload(path: string): void {
  if (path.startsWith(`${UPLOADS_DIR}/`))
    fetchLocalApi(attachmentUrl(path), { method: "DELETE" }).catch(ignored("old uploads are cleaned up anyway"));
}

/**
 * Returns a lookup of a file's local path if the thread runs on this computer, where the bot can read the file in
 * place.
 */
async function localPathsFor(
  execution: ComputerExecution | undefined,
): Promise<((file: File) => Promise<string>) | undefined> {
  const { localComputer, getPathForFile } = desktopBridge() ?? {};
  if (!execution || !localComputer || !getPathForFile) return undefined;
  const { deviceId } = await localComputer.status();
  return deviceId === execution.deviceId ? getPathForFile : undefined;
}
