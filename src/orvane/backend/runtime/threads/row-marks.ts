import { type BotRecord, botIdOf } from "../bots/bot-record";
import { readBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference } from "../preferences/thread-preferences";
import { storedRowId } from "./live-threads";

/** Sets the thread's pinned row; undefined unpins it. */
export function setPinnedRow(bot: BotRecord, threadId: string, rowId: string | undefined): void {
  saveThreadPreference(bot, "threadPins", threadId, rowId && storedRowId(threadId, rowId));
}

/** Records that one row is a reply to another. */
export function recordReply(bot: BotRecord, threadId: string, rowId: string, targetId: string): void {
  const replies = readBotPrefs(botIdOf(bot)).threadReplies?.[threadId];
  const reply = { [storedRowId(threadId, rowId)]: storedRowId(threadId, targetId) };
  saveThreadPreference(bot, "threadReplies", threadId, { ...replies, ...reply });
}

/** Moves a row's pin and reply links to its new id. */
export function moveRowMarks(bot: BotRecord, threadId: string, from: string, to: string): void {
  const { threadPins, threadReplies } = readBotPrefs(botIdOf(bot));
  if (threadPins?.[threadId] === from) saveThreadPreference(bot, "threadPins", threadId, to);
  const replies = Object.entries(threadReplies?.[threadId] ?? {});
  if (!replies.flat().includes(from)) return;
  const moved = replies.map((pair) => pair.map((id) => (id === from ? to : id)));
  saveThreadPreference(bot, "threadReplies", threadId, Object.fromEntries(moved));
}
