import { attachFiles } from "@/lib/attachments/attach-files";
import { attachmentUrl } from "@/lib/attachments/attachment-url";
import { type DraftAttachment, isPending } from "@/lib/attachments/draft-attachment";
import { pendingImageAttachment, uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { setAttachNotice, whileAttaching } from "@/lib/drafts/attaching";
import { addDraftAttachments, editDraft, readDraft, replaceDraftAttachment } from "@/lib/drafts/drafts";
import { loadAvatarImage } from "@/lib/images/avatar-image";
import type { ComputerExecution } from "@/lib/records/computer";
import { localPathsFor } from "./local-paths";

/** Attaches what can be attached, wherever the person goes meanwhile, and has the draft tell of the rest. */
export async function attachToDraft(
  draftId: string,
  files: readonly File[],
  { allowsImages, execution }: { readonly allowsImages: boolean; readonly execution?: ComputerExecution },
): Promise<void> {
  await whileAttaching(draftId, async () => {
    const localPathOf = await localPathsFor(execution).catch(() => undefined);
    const takeImage = allowsImages ? (file: File) => attachImage(draftId, file) : undefined;
    const { attachments, notice } = await attachFiles(files, { takeImage, localPathOf });
    addDraftAttachments(draftId, attachments);
    setAttachNotice(draftId, notice);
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
    replaceDraftAttachment(pending.id, uploaded && { ...uploaded, id: pending.id });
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
  const { attachments } = readDraft(draftId);
  editDraft(draftId, { attachments: attachments.filter(({ id }) => id !== attachment.id) });
}
