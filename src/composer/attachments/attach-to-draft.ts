import { attachFiles } from "@/lib/attachments/attach-files";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type DraftAttachment, isPending } from "@/lib/attachments/draft-attachment";
import { pendingImageAttachment, uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { UPLOADS_FOLDER } from "@/lib/attachments/uploads-folder";
import { setAttachNotice, whileAttaching } from "@/lib/drafts/attaching";
import { addDraftAttachments, editDraft, readDraft, replaceDraftAttachment } from "@/lib/drafts/drafts";
import { loadAvatarImage } from "@/lib/images/avatar-image";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ComputerExecution } from "@/lib/records/computer";
import { localPathsFor } from "./local-paths";

/** Attaches what can be attached, wherever the person goes meanwhile, and has the draft tell of the rest. */
export async function attachToDraft(
  draftId: string,
  files: readonly File[],
  { allowsImages, execution }: { readonly allowsImages: boolean; readonly execution?: ComputerExecution },
): Promise<void> {
  setAttachNotice(draftId, null);
  await whileAttaching(draftId, async (attaching) => {
    const localPathOf = await localPathsFor(execution).catch(() => undefined);
    const takeImage = allowsImages ? (file: File) => attachImage(attaching.draftId, file) : undefined;
    const { attachments, notice } = await attachFiles(files, { takeImage, localPathOf });
    addDraftAttachments(attaching.draftId, attachments);
    if (notice) setAttachNotice(attaching.draftId, notice);
  });
}

/** Shows a picture beside the message at once, and uploads it. Fails with the reason, without a trace in the draft. */
export async function attachImage(draftId: string, file: File): Promise<void> {
  const pending = pendingImageAttachment(file);
  addDraftAttachments(draftId, [pending]);
  try {
    const uploaded = await uploadImageAttachment(file);
    // The chip goes on with the uploaded picture, which must be there by then.
    if (uploaded) await loadAvatarImage(attachmentUrl(uploaded.path)).catch(() => {});
    const isWanted = replaceDraftAttachment(pending.id, uploaded && { ...uploaded, id: pending.id });
    if (uploaded && !isWanted) discardUpload(uploaded.path);
  } catch (failure) {
    replaceDraftAttachment(pending.id, null);
    throw failure;
  } finally {
    URL.revokeObjectURL(pending.previewUrl);
  }
}

/** The person takes an attachment away, also one that is still being uploaded. */
export function removeAttachment(draftId: string, attachment: DraftAttachment): void {
  if (isPending(attachment)) URL.revokeObjectURL(attachment.previewUrl);
  else if ("path" in attachment) discardUpload(attachment.path);
  const { attachments } = readDraft(draftId);
  editDraft(draftId, { attachments: attachments.filter(({ id }) => id !== attachment.id) });
}

/** Frees the file's room on this device, and its name for the next one. Should that fail, it goes once it is old. */
function discardUpload(path: string): void {
  if (path.startsWith(`${UPLOADS_FOLDER}/`)) fetchLocalApi(attachmentUrl(path), { method: "DELETE" }).catch(() => {});
}
