import { clipboardHasImage, clipboardImages } from "@/lib/attachments/clipboard-images";
import { isLongPaste, pasteAttachment } from "@/lib/attachments/paste";
import { whileAttaching } from "@/lib/drafts/attaching";
import { addDraftAttachments } from "@/lib/drafts/drafts";
import { translate } from "@/lib/language/translate";
import { threadRefToken, tokenSpacing } from "@/lib/references/thread-references";
import type { ThreadTitleEntry } from "@/lib/references/thread-titles";
import { attachImage } from "../attachments/attach-to-draft";
import { typeText } from "./type-text";

export interface PasteTarget {
  readonly field: HTMLTextAreaElement;
  readonly draftId: string;
  readonly allowsImages: boolean;
  readonly threads: readonly ThreadTitleEntry[];
  readonly ownerId: string;
  readonly refuse: (reason: string) => void;
}

/**
 * Takes what does not belong into the text as it is: pictures and long texts stand beside it, and the link of a thread
 * becomes its title. Answers whether it has taken anything.
 */
export function takePaste(pasted: DataTransfer, { field, draftId, ...target }: PasteTarget): boolean {
  const images = clipboardImages(pasted);
  if (images.length > 0 || clipboardHasImage(pasted)) {
    if (!target.allowsImages) target.refuse(translate("composer.error.noImages"));
    else if (images.length === 0) target.refuse(translate("composer.error.clipboardImage"));
    else void whileAttaching(draftId, () => attachAll(images));
    return true;
  }
  const text = pasted.getData("text/plain");
  const { value, selectionStart, selectionEnd } = field;
  const thread = threadRefToken(text, target.threads, target.ownerId);
  if (thread) {
    const { lead, trail } = tokenSpacing(value, selectionStart, selectionEnd);
    typeText(field, `${lead}${thread.token}${trail}`, selectionStart, selectionEnd);
    return true;
  }
  if (!isLongPaste(text)) return false;
  typeText(field, "", selectionStart, selectionEnd);
  addDraftAttachments(draftId, [pasteAttachment(text)]);
  return true;

  async function attachAll(files: readonly File[]): Promise<void> {
    const attach = (file: File) =>
      attachImage(draftId, file).catch((failure) => {
        target.refuse((failure instanceof Error && failure.message) || "image upload failed");
      });
    await Promise.all(files.map(attach));
  }
}
