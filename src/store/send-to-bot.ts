import { botDraftId, groupDraftId } from "@/lib/drafts/draft";
import { addToOutbox, removeOutboxItem, setOutboxItemAwaited, type UntypedMessage } from "@/lib/drafts/outbox";
import type { AppAction } from "./actions";

type Dispatch = (action: AppAction) => void;

/**
 * Sends a bot a message that was not written in its message box. The message stays in the outbox until the backend has
 * accepted it. If that fails or the page closes, it is listed above the message box.
 */
export function sendToBot(dispatch: Dispatch, botId: string, message: UntypedMessage): void {
  dispatch({ type: "send", botId, ...keepUntilSent(botDraftId(botId, message.threadId), message) });
}

/** Like `sendToBot`, for a group chat. */
export function sendToGroup(dispatch: Dispatch, groupId: string, message: UntypedMessage): void {
  dispatch({ type: "sendGroup", groupId, ...keepUntilSent(groupDraftId(groupId, message.threadId), message) });
}

function keepUntilSent(draftId: string, message: UntypedMessage) {
  const { threadId, requestText: text, replyToId } = message;
  const { sendId } = addToOutbox(draftId, message);
  const onSent = () => removeOutboxItem(draftId, sendId);
  const onError = () => setOutboxItemAwaited(draftId, sendId, false);
  return { threadId, text, replyToId, sendId, onSent, onError };
}
