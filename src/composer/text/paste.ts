import { clipboardImages, hasClipboardImage, shouldPasteText } from "@/lib/attachments/clipboard-images";
import { isLongPaste, pasteAttachment } from "@/lib/attachments/paste";
import { whileAttaching } from "@/lib/drafts/attaching";
import { addDraftAttachments } from "@/lib/drafts/drafts";
import { replaceRangeAsTyped } from "@/lib/keyboard/replace-range-as-typed";
import { translate } from "@/lib/language/translate";
import { threadRefToken, tokenSpacing } from "@/lib/references/thread-references";
import type { ThreadTitleEntry } from "@/lib/references/thread-titles";
import { attachImage } from "../attachments/attach-to-draft";

export interface PasteTarget {
  readonly field: HTMLTextAreaElement;
  readonly draftId: string;
  /** Why images cannot be attached now, if so. */
  readonly imagesError: string | undefined;
  readonly threads: readonly ThreadTitleEntry[];
  readonly ownerId: string;
  readonly showError: (reason: string) => void;
}

/**
 * Handles pastes that need more than plain insertion: images and long texts become attachments, and a thread link
 * becomes a thread reference. Returns whether it handled the paste.
 */
export function interceptPaste(pasted: DataTransfer, { field, draftId, ...target }: PasteTarget): boolean {
  const images = clipboardImages(pasted);
  if (hasClipboardImage(pasted) && !shouldPasteText(pasted)) {
    if (target.imagesError) target.showError(target.imagesError);
    else if (images.length === 0) target.showError(translate("composer.error.clipboardImage"));
    else void whileAttaching(draftId, () => attachAll(images));
    return true;
  }
  const text = pasted.getData("text/plain");
  const { value, selectionStart, selectionEnd } = field;
  const thread = threadRefToken(text, target.threads, target.ownerId);
  if (thread) {
    const { lead, trail } = tokenSpacing(value, selectionStart, selectionEnd);
    replaceRangeAsTyped(field, `${lead}${thread.token}${trail}`, selectionStart, selectionEnd);
    return true;
  }
  if (!isLongPaste(text)) return false;
  replaceRangeAsTyped(field, "", selectionStart, selectionEnd);
  addDraftAttachments(draftId, [pasteAttachment(text)]);
  return true;

  async function attachAll(files: readonly File[]): Promise<void> {
    const attach = (file: File) =>
      attachImage(draftId, file).catch((error) => {
        target.showError((error instanceof Error && error.message) || "image upload failed");
      });
    await Promise.all(files.map(attach));
  }
}
