import { liveCallNoticeOn } from "@/lib/calls/live-call-notice";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { type AppState, holdsThread } from "../app-state";

type Reader = (reply: TextMessage, bot: Bot) => void;

let reader: Reader | undefined;

/** Sets who reads replies aloud, for the bots that have this switched on. */
export function setReplyReader(read: Reader): void {
  reader = read;
}

/** Reads what a turn ended with; only then are its words complete. Stays silent during a call. */
export function readReplyAloud(state: AppState, threadId: string): void {
  const bot = state.bots.find((candidate) => holdsThread(candidate, threadId));
  const reply = bot?.speakReplies && !liveCallNoticeOn() && latestMessages(state, bot, threadId).findLast(isReply);
  if (reply) reader?.(reply, bot);
}

/** Of a thread that is not shown, what has arrived since it was. */
function latestMessages({ backgroundThreadEvents }: AppState, bot: Bot, threadId: string): readonly ChatMessage[] {
  if (bot.threadId === threadId) return bot.messages;
  const events = backgroundThreadEvents[threadId] ?? [];
  return events.flatMap((event) => (event.type === "threadActive" ? [] : [event.message]));
}

function isReply(message: ChatMessage): message is TextMessage {
  return message.role === "bot" && message.kind === "text" && message.text.trim() !== "";
}
