import { moveAttaching } from "./attaching";
import { hasContent } from "./draft";
import { addDraftAttachments, appendToDraft, readDraft, writeDraft } from "./drafts";
import { isAwaitedHere } from "./outbox";

/** Moves a draft's content to another draft, appending it to the existing content. */
export function moveDraft(fromId: string, toId: string): void {
  moveAttaching(fromId, toId);
  const from = readDraft(fromId);
  if (hasContent(from)) {
    const { text, attachments, sendId } = from;
    const isAlone = !hasContent(readDraft(toId));
    writeDraft(fromId, { text: "", attachments: [], sendId: undefined });
    if (text) appendToDraft(toId, text);
    addDraftAttachments(toId, attachments);
    if (isAlone) writeDraft(toId, { sendId });
  }
  // In-flight sends stay behind: their callbacks look them up under the original draft id.
  const { outbox } = readDraft(fromId);
  const left = outbox.filter((item) => !isAwaitedHere(item));
  if (left.length > 0) {
    writeDraft(fromId, { outbox: outbox.filter(isAwaitedHere) });
    writeDraft(toId, { outbox: [...readDraft(toId).outbox, ...left] });
  }
}
