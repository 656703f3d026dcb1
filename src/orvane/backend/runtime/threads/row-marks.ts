import { type BotRecord, botIdOf } from "../bots/bot-record";
import { readBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference } from "../preferences/thread-preferences";
import { storedRowId } from "./live-threads";

/** Pins a row of the thread in place of the one before; without a row, nothing is pinned. */
export function pinRow(bot: BotRecord, threadId: string, rowId: string | undefined): void {
  saveThreadPreference(bot, "threadPins", threadId, rowId && storedRowId(threadId, rowId));
}

/** Notes that a message answers another row. */
export function noteReply(bot: BotRecord, threadId: string, rowId: string, targetId: string): void {
  const replies = readBotPrefs(botIdOf(bot)).threadReplies?.[threadId];
  const reply = { [storedRowId(threadId, rowId)]: storedRowId(threadId, targetId) };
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
