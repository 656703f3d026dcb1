import type { ChatMessage } from "@/lib/records/message";
import { type BotRecord, findSession } from "../bots/bot-record";
import { timeOf } from "../bots/platform-records";

/** The rows of a thread as the interface gets them with the bot. Where none could be read, the first one says so. */
export function shownRows(bot: BotRecord, threadId: string): readonly ChatMessage[] {
  const rows = bot.messages.get(threadId) ?? [];
  const reason = bot.unreadable.get(threadId);
  if (reason === undefined || rows.some(({ turnId }) => turnId !== undefined)) return rows;
  const id = `unreadable:${threadId}`;
  const text = `⚠ This thread could not be read just now: ${reason}. Open it again to see its messages.`;
  const at = rows[0]?.at ?? timeOf(findSession(bot, threadId)?.updated_at) ?? 0;
  const writtenSince = rows.map((row) => (row.parentId ? row : { ...row, parentId: id }));
  return [{ id, role: "bot", kind: "text", text, at, turnTerminal: true }, ...writtenSince];
}
