import type { LiveThread } from "../threads/live-threads";
import { publishThread } from "./publish";

/** Takes a row and all that follows it out of the thread's branch. It stays beside it as an earlier version. */
export function rewindToRow(live: LiveThread, rowId: string): void {
  const rows = live.bot.messages.get(live.threadId) ?? [];
  const first = rows.findIndex(({ id }) => id === rowId);
  if (first < 0) return;
  live.conversation.rewind(rowId, rows.slice(first));
  publishThread(live);
}

/** Another window has taken a message back, with all that followed it. */
export function rewindToMessage(live: LiveThread, messageId: string): void {
  const row = live.bot.messages.get(live.threadId)?.find(({ turnId }) => turnId === messageId);
  if (row && live.conversation.find(messageId)) rewindToRow(live, row.id);
}
