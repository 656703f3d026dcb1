import type { ChatMessage } from "@/lib/records/message";
import { emitFrame } from "../../events/page-events";
import type { BotRecord } from "../bots/bot-record";
import { getLiveRecord } from "../threads/live-threads";

/** Changes one row of a bot, in whichever of its threads it stands, and answers it; nothing when there is none. */
export function patchRow(
  bot: BotRecord,
  rowId: string,
  patch: (row: ChatMessage) => ChatMessage,
): ChatMessage | undefined {
  for (const [threadId, rows] of bot.messages) {
    const row = rows.find(({ id }) => id === rowId);
    if (!row) continue;
    const message = patch(row);
    getLiveRecord(threadId)?.conversation.replaceOwnRow(rowId, message);
    bot.messages.set(
      threadId,
      rows.map((other) => (other === row ? message : other)),
    );
    emitFrame({ kind: "message.patch", threadId, message });
    return message;
  }
  return undefined;
}
