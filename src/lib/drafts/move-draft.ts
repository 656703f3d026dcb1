import { moveAttaching } from "./attaching";
import { hasContent } from "./draft";
import {
  addDraftAttachments,
  appendToDraft,
  followOtherWindows,
  persistChanges,
  readDraft,
  writeDraft,
} from "./drafts";
import { isAwaitedHere } from "./outbox";

/**
 * The draft ids of deleted threads. A composer can still show such a draft for a moment, but nothing may be moved to
 * it.
 */
const deleted = new Set<string>();

/** Like `moveDraft`, for a deleted thread: also prevents later moves to its draft. */
export function moveDeletedDraft(fromId: string, toId: string): void {
  deleted.add(fromId);
  moveDraft(fromId, toId);
}

/**
 * Moves a draft's content to another draft, appending it to the existing content. Several windows may do so when a bot
 * gets its first thread. Each therefore reads what the others have done and persists its own move at once, so that the
 * text is not repeated.
 */
export function moveDraft(fromId: string, toId: string): void {
  if (deleted.has(toId)) return;
  moveAttaching(fromId, toId);
  if (hasContent(readDraft(fromId))) followOtherWindows();
  const from = readDraft(fromId);
  if (hasContent(from)) {
    const { text, attachments, sendId } = from;
    const isAlone = !hasContent(readDraft(toId));
    writeDraft(fromId, { text: "", attachments: [], sendId: undefined });
    if (text) appendToDraft(toId, text);
    addDraftAttachments(toId, attachments);
    if (isAlone) writeDraft(toId, { sendId });
    persistChanges();
  }
  // In-flight sends stay behind: their callbacks look them up under the original draft id.
  const { outbox } = readDraft(fromId);
  const left = outbox.filter((item) => !isAwaitedHere(item));
  if (left.length > 0) {
    writeDraft(fromId, { outbox: outbox.filter(isAwaitedHere) });
    writeDraft(toId, { outbox: [...readDraft(toId).outbox, ...left] });
  }
}
