import type { ChatMessage, TextMessage } from "@/lib/records/message";
import type { BotRecord } from "../../bots/bot-record";
import { type LiveThread, liveRecordFor } from "../../threads/live-threads";
import { rowId } from "../../threads/row-ids";
import { recordReply } from "../../threads/row-marks";
import { addRow, emitThreadMessages } from "../publish";
import { notSentRow } from "./explain-unsent";
import { sendToThread } from "./send-to-thread";
import { cancelThreadSends } from "./send-trackers";

export interface PostOptions {
  /** An id that the sender sets to recognise its own message. */
  readonly sendId?: string | undefined;
  /** The id of the row that the message replies to. */
  readonly replyToId?: string | undefined;
  /** Whether the running turn was started for this message, which is then not a steer. */
  readonly hasOwnTurn?: boolean;
  /** A number that was reserved earlier, so that the message goes before those sent in the meantime. */
  readonly number?: number;
}

/** Adds a user message to a thread and sends it. */
export function postUserMessage(
  bot: BotRecord,
  threadId: string,
  text: string,
  options: PostOptions = {},
): TextMessage {
  const message = addUserMessage(bot, threadId, text, options);
  sendToThread(bot, threadId, message);
  return message;
}

/** Adds the user's stop phrase to the thread as a local row. It is not sent to the agent. */
export function postStopMessage(bot: BotRecord, threadId: string, text: string, sendId?: string): TextMessage {
  const message = userMessage(bot, threadId, text, { sendId });
  const live = liveRecordFor(bot, threadId);
  // Release the cancelled messages now, so that they stay above the stop phrase.
  for (const id of cancelThreadSends(threadId)) live.conversation.releasePendingUser(id, notSentRow(threadId, id));
  addRow(live, message);
  return projectedMessage(live, message);
}

/** Appends a pending user message to a thread without sending it. */
export function addUserMessage(bot: BotRecord, threadId: string, text: string, options: PostOptions = {}): TextMessage {
  const { replyToId, hasOwnTurn = false } = options;
  const isSteer = !hasOwnTurn && bot.busy.has(threadId);
  const message = { ...userMessage(bot, threadId, text, options), ...(isSteer && { steered: true }) };
  const live = liveRecordFor(bot, threadId);
  if (replyToId !== undefined) recordReply(bot, threadId, message.id, replyToId);
  const rows = bot.messages.get(threadId);
  // In an empty thread, the platform's copy of this message is recognised by its text alone, because the time of this
  // computer may be wrong. If it were not recognised, the message would show twice and be sent again after each reload.
  const isEmpty = rows?.length === 0 && bot.readAt.has(threadId) && live.conversation.messages.length === 0;
  if (isEmpty) live.conversation.restorePendingUserMessage(message, [0]);
  else live.conversation.notePendingUserMessage(message, rows);
  emitThreadMessages(live);
  return projectedMessage(live, message);
}

/** Reserves a number for a message that is added later, so that it goes before those sent in the meantime. */
export function reserveMessageNumber(bot: BotRecord, threadId: string): number {
  return liveRecordFor(bot, threadId).conversation.nextThreadMessageIndex(bot.messages.get(threadId) ?? []);
}

export function userMessage(
  bot: BotRecord,
  threadId: string,
  text: string,
  { sendId = crypto.randomUUID(), replyToId, number = reserveMessageNumber(bot, threadId) }: PostOptions,
): TextMessage {
  return {
    id: rowId(threadId, number, "text"),
    role: "user",
    kind: "text",
    text,
    at: Date.now(),
    sendId,
    ...(replyToId !== undefined && { replyToId }),
  };
}

/** The message as projected in the thread, with its `parentId`. */
function projectedMessage({ bot, threadId }: LiveThread, message: TextMessage): TextMessage {
  const isSame = (row: ChatMessage): row is TextMessage => row.id === message.id;
  return bot.messages.get(threadId)?.find(isSame) ?? message;
}
