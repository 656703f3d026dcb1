import { botDraftId } from "@/lib/drafts/draft";
import { addToOutbox, removeOutboxItem, setOutboxItemAwaited, type UntypedMessage } from "@/lib/drafts/outbox";
import type { AppAction } from "./actions";

/**
 * Sends a bot a message that was not written in its message box. The message stays in the outbox until the backend has
 * accepted it. If that fails or the page closes, it is listed above the message box.
 */
export function sendToBot(dispatch: (action: AppAction) => void, botId: string, message: UntypedMessage): void {
  const { threadId, requestText: text, replyToId } = message;
  const draftId = botDraftId(botId, threadId);
  const { sendId } = addToOutbox(draftId, message);
  const onSent = () => removeOutboxItem(draftId, sendId);
  const onError = () => setOutboxItemAwaited(draftId, sendId, false);
  dispatch({ type: "send", botId, threadId, text, replyToId, sendId, onSent, onError });
}
