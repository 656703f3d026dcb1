import { botDraftId, groupDraftId } from "@/lib/drafts/draft";
import { addToOutbox, removeOutboxItem, setOutboxItemAwaited, type UntypedMessage } from "@/lib/drafts/outbox";
import type { Bot } from "@/lib/records/bot";
import { canCollectResults } from "@/lib/schedules/results-thread";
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

/**
 * The thread for a message that the user writes without seeing the bot's current thread. If that thread belongs to a
 * room, whose other members could ask the bot about the message, it is the newest of the user's own threads instead.
 */
export function threadForUnseenMessage({ threadId, tasks }: Bot): string {
  const isRoomOpen = tasks.some((task) => task.threadId === threadId && task.isForRoom);
  const own = isRoomOpen && tasks.find((task) => canCollectResults(task) && !task.archivedAt);
  return own ? own.threadId : threadId;
}
