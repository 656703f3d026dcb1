import type { ChatMessage } from "@/lib/records/message";
import { emitFrame } from "../../events/page-events";
import type { BotRecord } from "../bots/bot-record";
import { getLiveRecord } from "../threads/live-threads";

/** Patches a row in any of the bot's threads and returns it; undefined if the row is not found. */
export function patchRow(
  bot: BotRecord,
  rowId: string,
  patch: (row: ChatMessage) => ChatMessage,
): ChatMessage | undefined {
  for (const [threadId, rows] of bot.messages) {
    const row = rows.find(({ id }) => id === rowId);
    if (!row) continue;
    const message = patch(row);
    getLiveRecord(threadId)?.conversation.replaceLocalRow(rowId, message);
    bot.messages.set(
      threadId,
      rows.map((other) => (other === row ? message : other)),
    );
    emitFrame({ kind: "message.patch", threadId, message });
    return message;
  }
  return undefined;
}
