import { isDeepEqual } from "@shared/values/deep-equal";
import type { ChatMessage } from "@/lib/records/message";
import { emitFrame } from "../../events/page-events";
import { isRoomReply } from "../rooms/room-reply";
import { emitBotFrame, setThreadUnread } from "./bot-events";
import type { BotRecord } from "./bot-record";

/**
 * Replaces the thread's rows and emits frames for new rows, changed rows and the new active leaf. Leading rows that are
 * the same objects as before are skipped without comparison. Returns whether anything differs.
 */
export function setThreadRows(bot: BotRecord, threadId: string, rows: readonly ChatMessage[]): boolean {
  const previous = bot.messages.get(threadId);
  bot.messages.set(threadId, rows);
  const before = previous ?? [];
  const same = commonPrefixLength(before, rows);
  if (same === before.length && same === rows.length) return false;

  const known = new Map(before.slice(same).map((row) => [row.id, row]));
  const changed = rows.slice(same).filter((row) => !isDeepEqual(known.get(row.id), row));
  for (const message of changed) {
    emitFrame({ kind: known.has(message.id) ? "message.patch" : "message", threadId, message });
  }
  emitActiveLeaf(threadId, before.at(-1), rows.at(-1), changed);

  const newest = before.at(-1)?.at ?? 0;
  const isAnswered = changed.some(
    (row) => row.role === "bot" && row.kind === "text" && !known.has(row.id) && row.at >= newest,
  );
  // The first load of a thread does not mark it unread.
  if (previous && isAnswered && !isRoomReply(rows) && setThreadUnread(bot, threadId, true)) emitBotFrame(bot);
  return true;
}

function commonPrefixLength(before: readonly ChatMessage[], rows: readonly ChatMessage[]): number {
  const length = Math.min(before.length, rows.length);
  for (let index = 0; index < length; index++) if (before[index] !== rows[index]) return index;
  return length;
}

/**
 * Emits a `thread` frame if the thread ends with another row than before. A late change of the same row must not take
 * the user away from an older branch. Skipped for a new user message, for which the UI moves the leaf itself.
 */
function emitActiveLeaf(
  threadId: string,
  before: ChatMessage | undefined,
  last: ChatMessage | undefined,
  changed: readonly ChatMessage[],
): void {
  if (!last || last.id === before?.id) return;
  const isKnown = last.role === "bot" || !changed.includes(last);
  if (isKnown) emitFrame({ kind: "thread", threadId, activeLeafId: last.id });
}
