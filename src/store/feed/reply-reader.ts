import { activeVoiceCall } from "@/lib/calls/active-voice-call";
import { liveCallNoticeOn } from "@/lib/calls/live-call-notice";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { type AppState, ownsThread } from "../app-state";

type Reader = (reply: TextMessage, bot: Bot) => void;

let reader: Reader | undefined;
/** For each thread, the id of the last reply that was complete when the latest turn started. */
const earlierReplies = new Map<string, string | undefined>();

/** Registers the function that speaks replies of bots with `speakReplies` on. */
export function setReplyReader(read: Reader): void {
  reader = read;
}

/** Call it at the start of a turn. A turn without a reply, such as a compaction, then does not repeat the one before. */
export function noteEarlierReply(state: AppState, threadId: string): void {
  const reply = lastReply(state, ownerOf(state, threadId), threadId);
  earlierReplies.set(threadId, reply?.turnTerminal ? reply.id : undefined);
}

/** Speaks the turn's last reply. Call it at the end of a turn, when the text is complete. Does nothing during a call. */
export function readReplyAloud(state: AppState, threadId: string): void {
  const bot = ownerOf(state, threadId);
  const isCalling = liveCallNoticeOn() || activeVoiceCall() !== undefined;
  const reply = bot?.speakReplies && !isCalling && lastReply(state, bot, threadId);
  if (reply && reply.id !== earlierReplies.get(threadId)) reader?.(reply, bot);
}

function ownerOf({ bots }: AppState, threadId: string): Bot | undefined {
  return bots.find((bot) => ownsThread(bot, threadId));
}

function lastReply(state: AppState, bot: Bot | undefined, threadId: string): TextMessage | undefined {
  return bot && latestMessages(state, bot, threadId).findLast(isReply);
}

/** The thread's messages or, for a background thread, those buffered since it was last shown. */
function latestMessages({ backgroundThreadEvents }: AppState, bot: Bot, threadId: string): readonly ChatMessage[] {
  if (bot.threadId === threadId) return bot.messages;
  const events = backgroundThreadEvents[threadId] ?? [];
  return events.flatMap((event) => (event.type === "threadActive" ? [] : [event.message]));
}

function isReply(message: ChatMessage): message is TextMessage {
  return message.role === "bot" && message.kind === "text" && message.text.trim() !== "";
}
