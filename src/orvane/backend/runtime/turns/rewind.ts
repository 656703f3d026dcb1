import type { LiveThread } from "../threads/live-threads";
import { emitThreadMessages } from "./publish";

/** Removes a row and everything after it from the thread's branch, keeping them as a side branch. */
export function rewindToRow(live: LiveThread, rowId: string): void {
  const rows = live.bot.messages.get(live.threadId) ?? [];
  const first = rows.findIndex(({ id }) => id === rowId);
  if (first < 0) return;
  live.conversation.rewind(rowId, rows.slice(first));
  emitThreadMessages(live);
}

/** Rewinds to a runtime message that another window removed by editing it. */
export function rewindToMessage(live: LiveThread, messageId: string): void {
  const row = live.bot.messages.get(live.threadId)?.find(({ turnId }) => turnId === messageId);
  if (row && live.conversation.find(messageId)) rewindToRow(live, row.id);
}
