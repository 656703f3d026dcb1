import type { ChatMessage } from "@/lib/records/message";
import { emitFrame } from "../../events/page-events";
import { isSameValue } from "../threads/same-value";
import { emitBotFrame, setThreadUnread } from "./announce";
import type { BotRecord } from "./bot-record";

/**
 * Makes these the thread's rows and tells the interface what it does not have: rows that are new or say something else,
 * and where the branch ends now. Rows that are the same objects as before cost nothing. Answers whether any differ.
 */
export function showThreadRows(bot: BotRecord, threadId: string, rows: readonly ChatMessage[]): boolean {
  const previous = bot.messages.get(threadId);
  bot.messages.set(threadId, rows);
  const before = previous ?? [];
  const same = sharedBeginning(before, rows);
  if (same === before.length && same === rows.length) return false;

  const known = new Map(before.slice(same).map((row) => [row.id, row]));
  const changed = rows.slice(same).filter((row) => !isSameValue(known.get(row.id), row));
  for (const message of changed) {
    emitFrame({ kind: known.has(message.id) ? "message.patch" : "message", threadId, message });
  }
  tellLeaf(threadId, before.at(-1), rows.at(-1), changed);

  const newest = before.at(-1)?.at ?? 0;
  const isAnswered = changed.some(
    (row) => row.role === "bot" && row.kind === "text" && !known.has(row.id) && row.at >= newest,
  );
  // A thread that is read for the first time holds nothing new.
  if (previous && isAnswered && setThreadUnread(bot, threadId, true)) emitBotFrame(bot);
  return true;
}

function sharedBeginning(before: readonly ChatMessage[], rows: readonly ChatMessage[]): number {
  const length = Math.min(before.length, rows.length);
  for (let index = 0; index < length; index++) if (before[index] !== rows[index]) return index;
  return length;
}

/** A message of the person moves the end of the branch by itself, as soon as the interface has it. */
function tellLeaf(
  threadId: string,
  before: ChatMessage | undefined,
  last: ChatMessage | undefined,
  changed: readonly ChatMessage[],
): void {
  if (!last || (last.id === before?.id && !changed.includes(last))) return;
  const isKnown = last.role === "bot" || !changed.includes(last);
  if (isKnown) emitFrame({ kind: "thread", threadId, activeLeafId: last.id });
}
