import { editDraft } from "./drafts";
import { focusComposer } from "./focus-composer";

/** The person answers one message of the thread: what is written next goes with it. */
export function selectReply(draftId: string, messageId: string): void {
  editDraft(draftId, { replyToId: messageId });
  focusComposer();
}

export function clearReply(draftId: string): void {
  editDraft(draftId, { replyToId: undefined });
}
