import { editDraft } from "./drafts";
import { focusComposer } from "./focus-composer";

/** Makes the draft a reply to this message and focuses the composer. */
export function selectReply(draftId: string, messageId: string): void {
  editDraft(draftId, { replyToId: messageId });
  focusComposer();
}

export function clearReply(draftId: string): void {
  editDraft(draftId, { replyToId: undefined });
}
