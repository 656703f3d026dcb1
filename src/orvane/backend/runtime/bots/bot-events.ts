import { emitFrame } from "../../events/page-events";
import { readBotPrefs } from "../preferences/bot-preferences";
import { saveThreadPreference } from "../preferences/thread-preferences";
import { serializeBot } from "../serialize/serialize-bot";
import { scheduleBootCacheSave } from "./boot-cache";
import { type BotRecord, botIdOf } from "./bot-record";
import { findBot } from "./registry";

type ThreadListener = (bot: BotRecord, threadId: string) => void;
type BotListener = (bot: BotRecord) => void;

const threadListeners = new Set<ThreadListener>();
const waitingListeners = new Set<ThreadListener>();
const removalListeners = new Set<ThreadListener>();
const sessionsListeners = new Set<BotListener>();

/** Emits the current state of the bot and its threads to the UI, and schedules a boot cache save. */
export function emitBotFrame(bot: BotRecord): void {
  if (!findBot(botIdOf(bot))) return; // async work may finish after the bot was removed, and must not bring it back
  emitFrame({ kind: "bot", bot: serializeBot(bot) });
  scheduleBootCacheSave();
}

/** Sets whether a turn is running in the thread. */
export function setThreadBusy(bot: BotRecord, threadId: string, isBusy: boolean): void {
  setThreadFlag(bot.busy, bot, threadId, isBusy);
}

/** Sets whether the thread is waiting for the user to respond to a request. */
export function setThreadWaiting(bot: BotRecord, threadId: string, isWaiting: boolean): void {
  if (bot.waiting.has(threadId) === isWaiting) return;
  setThreadFlag(bot.waiting, bot, threadId, isWaiting);
  callListeners(waitingListeners, "thread-waiting", (listener) => listener(bot, threadId));
}

/** Subscribes to changes of whether a thread is waiting for the user. */
export function onThreadWaitingChange(listener: ThreadListener): () => void {
  waitingListeners.add(listener);
  return () => waitingListeners.delete(listener);
}

/** Sets whether the thread has an unread reply. Returns whether the flag changed. */
export function setThreadUnread(bot: BotRecord, threadId: string, isUnread: boolean): boolean {
  if ((readBotPrefs(botIdOf(bot)).threadUnread?.[threadId] ?? false) === isUnread) return false;
  saveThreadPreference(bot, "threadUnread", threadId, isUnread || undefined);
  return true;
}

/** Subscribes to changes of any thread's rows, usage, model or busy flag. */
export function onThreadChange(listener: ThreadListener): () => void {
  threadListeners.add(listener);
  return () => threadListeners.delete(listener);
}

export function notifyThreadChange(bot: BotRecord, threadId: string): void {
  callListeners(threadListeners, "thread", (listener) => listener(bot, threadId));
}

/** Subscribes to thread deletions, so that listeners can release what they hold for the thread. */
export function onThreadRemoved(listener: ThreadListener): () => void {
  removalListeners.add(listener);
  return () => removalListeners.delete(listener);
}

/** Reports each of the bot's threads as removed, then emits `bot.deleted` to the UI. */
export function notifyBotRemoved(bot: BotRecord): void {
  const listed = bot.sessions.map(({ session_id: threadId }) => threadId);
  // A group chat may show messages from a session that another device has created and that is not listed here yet.
  for (const threadId of new Set([...listed, ...bot.messages.keys()])) notifyThreadRemoved(bot, threadId);
  emitFrame({ kind: "bot.deleted", botId: botIdOf(bot) });
}

export function notifyThreadRemoved(bot: BotRecord, threadId: string): void {
  callListeners(removalListeners, "thread-removed", (listener) => listener(bot, threadId));
}

/**
 * Subscribes to every successful load of a bot's sessions from the platform. For a bot that is new to this page, the
 * listener is called again once the bot is in the registry.
 */
export function onSessionsLoaded(listener: BotListener): () => void {
  sessionsListeners.add(listener);
  return () => sessionsListeners.delete(listener);
}

export function notifySessionsLoaded(bot: BotRecord): void {
  callListeners(sessionsListeners, "sessions-loaded", (listener) => listener(bot));
}

function setThreadFlag(marks: Set<string>, bot: BotRecord, threadId: string, isSet: boolean): void {
  if (marks.has(threadId) === isSet) return;
  if (isSet) marks.add(threadId);
  else marks.delete(threadId);
  emitBotFrame(bot);
  notifyThreadChange(bot, threadId);
}

function callListeners<Listener>(
  listeners: ReadonlySet<Listener>,
  name: string,
  invoke: (listener: Listener) => void,
): void {
  for (const listener of [...listeners]) {
    try {
      invoke(listener);
    } catch (error) {
      console.error(`[orvane bots] ${name} listener failed:`, error);
    }
  }
}
