import type { ChatMessage } from "@/lib/records/message";
import { scheduleBootCacheSave } from "../bots/boot-cache";
import { emitBotFrame, notifyThreadChange } from "../bots/bot-events";
import { setThreadRows } from "../bots/thread-rows";
import { projectLiveMessages } from "../projection/project-thread";
import type { KnownMessage } from "../threads/known-message";
import type { LiveThread } from "../threads/live-threads";
import { timersOf } from "./thread-timers";

const FLUSH_DELAY_MS = 120;
const BOT_FRAME_DELAY_MS = 250;

/** Projects the thread now and emits frames for the rows that changed. */
export function emitThreadMessages(live: LiveThread): void {
  const { bot, threadId, conversation } = live;
  timersOf(live).stop("publish");
  if (conversation.messages.length > 0) bot.live.add(threadId);
  if (!setThreadRows(bot, threadId, rowsOf(live))) return;
  scheduleBootCacheSave();
  notifyThreadChange(bot, threadId);
}

/** Schedules `emitThreadMessages`, batching the changes made until then. */
export function scheduleThreadFlush(live: LiveThread): void {
  timersOf(live).startUnlessRunning("publish", FLUSH_DELAY_MS, () => emitThreadMessages(live));
}

/** Schedules a `bot` frame. These frames carry the whole thread, so several changes are batched into one. */
export function scheduleBotFrame(live: LiveThread): void {
  timersOf(live).startUnlessRunning("announce", BOT_FRAME_DELAY_MS, () => emitBotFrame(live.bot));
}

/** Adds a local row after a message, by default the thread's last one, and emits it. */
export function addRow(live: LiveThread, row: ChatMessage, message?: KnownMessage): void {
  live.conversation.addLocalRow(row, message);
  emitThreadMessages(live);
}

/** The projected rows. Until the runtime's messages are known, the previously loaded rows are shown in their place. */
function rowsOf(live: LiveThread): readonly ChatMessage[] {
  const rows = projectLiveMessages(live);
  if (live.conversation.messages.length > 0) return rows;
  const ids = new Set(rows.map(({ id }) => id));
  const known = (live.bot.messages.get(live.threadId) ?? []).filter(({ id }) => !ids.has(id));
  const [first, ...others] = rows;
  const last = known.at(-1);
  return first && last ? [...known, { ...first, parentId: last.id }, ...others] : [...known, ...rows];
}
