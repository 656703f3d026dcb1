import { type BotRecord, botIdOf } from "../bots/bot-record";
import { readBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference } from "../preferences/thread-preferences";
import { getLiveRecord } from "./live-threads";

/** What the person's devices share about single rows is kept under the ids that all of them know. */
function storedId(threadId: string, rowId: string): string {
  return getLiveRecord(threadId)?.conversation.storedId(rowId) ?? rowId;
}

/** Pins a row of the thread in place of the one before; without a row, nothing is pinned. */
export function pinRow(bot: BotRecord, threadId: string, rowId: string | undefined): void {
  saveThreadPreference(bot, "threadPins", threadId, rowId && storedId(threadId, rowId));
}

/** Notes that a message answers another row. */
export function noteReply(bot: BotRecord, threadId: string, rowId: string, targetId: string): void {
  const replies = readBotPrefs(botIdOf(bot)).threadReplies?.[threadId];
  const reply = { [storedId(threadId, rowId)]: storedId(threadId, targetId) };
  saveThreadPreference(bot, "threadReplies", threadId, { ...replies, ...reply });
}

/** Keeps what is known about a row under its new id. */
export function moveRowMarks(bot: BotRecord, threadId: string, from: string, to: string): void {
  const { threadPins, threadReplies } = readBotPrefs(botIdOf(bot));
  if (threadPins?.[threadId] === from) saveThreadPreference(bot, "threadPins", threadId, to);
  const replies = Object.entries(threadReplies?.[threadId] ?? {});
  if (!replies.flat().includes(from)) return;
  const moved = replies.map((pair) => pair.map((id) => (id === from ? to : id)));
  saveThreadPreference(bot, "threadReplies", threadId, Object.fromEntries(moved));
}
