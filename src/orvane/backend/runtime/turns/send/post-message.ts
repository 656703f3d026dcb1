import type { ChatMessage, TextMessage } from "@/lib/records/message";
import type { BotRecord } from "../../bots/bot-record";
import { type LiveThread, liveRecordFor } from "../../threads/live-threads";
import { rowId } from "../../threads/row-ids";
import { noteReply } from "../../threads/row-marks";
import { addRow, publishThread } from "../publish";
import { sendToThread } from "./send-to-thread";
import { cancelThreadSends } from "./send-trackers";

export interface PostOptions {
  /** Given by the sender, so that it knows its own message again. */
  readonly sendId?: string | undefined;
  /** The row that the message answers. */
  readonly replyToId?: string | undefined;
  /** The turn that runs has been begun for this message. */
  readonly hasOwnTurn?: boolean;
}

/** Puts a message of the person into a thread and sends it. */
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

/** Puts the words into a thread with which the person stopped it. The agent does not get them. */
export function postStopMessage(bot: BotRecord, threadId: string, text: string, sendId?: string): TextMessage {
  const message = userMessage(bot, threadId, text, { sendId });
  const live = liveRecordFor(bot, threadId);
  for (const rowId of cancelThreadSends(threadId)) live.conversation.releaseSent(rowId); // they stand before it
  addRow(live, message);
  return asShown(live, message);
}

/** Puts a message of the person at the end of a thread, to be sent. */
export function addUserMessage(bot: BotRecord, threadId: string, text: string, options: PostOptions = {}): TextMessage {
  const { replyToId, hasOwnTurn = false } = options;
  const isSteer = !hasOwnTurn && bot.busy.has(threadId);
  const message = { ...userMessage(bot, threadId, text, options), ...(isSteer && { steered: true }) };
  const live = liveRecordFor(bot, threadId);
  if (replyToId !== undefined) noteReply(bot, threadId, message.id, replyToId);
  live.conversation.noteSent(message, bot.messages.get(threadId));
  publishThread(live);
  return asShown(live, message);
}

function userMessage(
  bot: BotRecord,
  threadId: string,
  text: string,
  { sendId = crypto.randomUUID(), replyToId }: PostOptions,
): TextMessage {
  const number = liveRecordFor(bot, threadId).conversation.claimNextNumber(bot.messages.get(threadId) ?? []);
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

/** The message as it hangs in the thread. */
function asShown({ bot, threadId }: LiveThread, message: TextMessage): TextMessage {
  const isSame = (row: ChatMessage): row is TextMessage => row.id === message.id;
  return bot.messages.get(threadId)?.find(isSame) ?? message;
}
