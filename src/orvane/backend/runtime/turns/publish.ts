import type { ChatMessage } from "@/lib/records/message";
import { emitBotFrame, notifyThreadChange } from "../bots/announce";
import { scheduleBootCacheSave } from "../bots/boot-cache";
import { showThreadRows } from "../bots/thread-rows";
import { projectLiveMessages } from "../projection/project-thread";
import type { LiveThread } from "../threads/live-threads";
import { timersOf } from "./thread-timers";

const PUBLISHED_EVERY_MS = 120;
const ANNOUNCED_AFTER_MS = 250;

/** Shows what has changed in a thread since the last time. */
export function publishThread(live: LiveThread): void {
  const { bot, threadId, conversation } = live;
  timersOf(live).stop("publish");
  if (conversation.messages.length > 0) bot.live.add(threadId);
  if (!showThreadRows(bot, threadId, rowsOf(live))) return;
  scheduleBootCacheSave();
  notifyThreadChange(bot, threadId);
}

/** Shows changes soon, together with those that follow. */
export function publishSoon(live: LiveThread): void {
  timersOf(live).once("publish", PUBLISHED_EVERY_MS, () => publishThread(live));
}

/** Tells soon how the thread's bot is now. That carries the whole thread, so one word of it serves several changes. */
export function announceSoon(live: LiveThread): void {
  timersOf(live).once("announce", ANNOUNCED_AFTER_MS, () => emitBotFrame(live.bot));
}

/** Adds a row of the backend's own at the end of the thread. */
export function addRow(live: LiveThread, row: ChatMessage): void {
  live.conversation.addOwnRow(row);
  publishThread(live);
}

/** Until the agent's own messages are known, the rows that were read of the thread stand in for them. */
function rowsOf(live: LiveThread): readonly ChatMessage[] {
  const rows = projectLiveMessages(live);
  if (live.conversation.messages.length > 0) return rows;
  const ids = new Set(rows.map(({ id }) => id));
  const known = (live.bot.messages.get(live.threadId) ?? []).filter(({ id }) => !ids.has(id));
  const [first, ...others] = rows;
  const last = known.at(-1);
  return first && last ? [...known, { ...first, parentId: last.id }, ...others] : [...known, ...rows];
}
