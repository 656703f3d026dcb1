import { activeVoiceCall } from "@/lib/calls/active-voice-call";
import { liveCallNoticeOn } from "@/lib/calls/live-call-notice";
import { latestTurnReply } from "@/lib/conversation/turn-reply";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { type AppState, ownsThread } from "../app-state";

type Reader = (reply: TextMessage, bot: Bot) => void;

let reader: Reader | undefined;

/** Registers the function that speaks replies of bots with `speakReplies` on. */
export function setReplyReader(read: Reader): void {
  reader = read;
}

/** Speaks the reply of the latest turn. Call it at its end, when the text is complete. Does nothing during a call. */
export function readReplyAloud(state: AppState, threadId: string): void {
  const bot = state.bots.find((candidate) => ownsThread(candidate, threadId));
  const isCalling = liveCallNoticeOn() || activeVoiceCall() !== undefined;
  const reply = bot?.speakReplies && !isCalling && latestTurnReply(latestMessages(state, bot, threadId));
  if (reply) reader?.(reply, bot);
}

/** The thread's messages. For a thread in the background, only those that have arrived since it was last shown. */
function latestMessages({ backgroundThreadEvents }: AppState, bot: Bot, threadId: string): readonly ChatMessage[] {
  if (bot.threadId === threadId) return bot.messages;
  const events = backgroundThreadEvents[threadId] ?? [];
  return events.flatMap((event) => (event.type === "threadActive" ? [] : [event.message]));
}
