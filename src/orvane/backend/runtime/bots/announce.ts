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
const removalListeners = new Set<ThreadListener>();
const sessionsListeners = new Set<BotListener>();

/** Tells the interface how the bot and its threads are now, and keeps that for the next start. */
export function emitBotFrame(bot: BotRecord): void {
  if (!findBot(botIdOf(bot))) return; // work for a bot may end after it has gone, and must not bring it back
  emitFrame({ kind: "bot", bot: serializeBot(bot) });
  scheduleBootCacheSave();
}

/** Marks that a turn runs in the thread, or no longer does. */
export function setThreadBusy(bot: BotRecord, threadId: string, isBusy: boolean): void {
  setMark(bot.busy, bot, threadId, isBusy);
}

/** Marks that a request in the thread waits for the person, or no longer does. */
export function setThreadWaiting(bot: BotRecord, threadId: string, isWaiting: boolean): void {
  setMark(bot.waiting, bot, threadId, isWaiting);
}

/** Marks the thread as holding a reply that the person has not seen, or as seen; answers whether that is a change. */
export function setThreadUnread(bot: BotRecord, threadId: string, isUnread: boolean): boolean {
  if ((readBotPrefs(botIdOf(bot)).threadUnread?.[threadId] ?? false) === isUnread) return false;
  saveThreadPreference(bot, "threadUnread", threadId, isUnread || undefined);
  return true;
}

/** Calls back when the rows, the usage, the model or the busy mark of any thread changed. */
export function onThreadChange(listener: ThreadListener): () => void {
  threadListeners.add(listener);
  return () => threadListeners.delete(listener);
}

export function notifyThreadChange(bot: BotRecord, threadId: string): void {
  tellAll(threadListeners, "thread", (listener) => listener(bot, threadId));
}

/** Calls back when a thread was deleted, for whoever still works with it. */
export function onThreadRemoved(listener: ThreadListener): () => void {
  removalListeners.add(listener);
  return () => removalListeners.delete(listener);
}

/** Tells the interface that a bot is gone, and whoever still works with one of its threads. */
export function notifyBotRemoved(bot: BotRecord): void {
  for (const { session_id: threadId } of bot.sessions) notifyThreadRemoved(bot, threadId);
  emitFrame({ kind: "bot.deleted", botId: botIdOf(bot) });
}

export function notifyThreadRemoved(bot: BotRecord, threadId: string): void {
  tellAll(removalListeners, "thread-removed", (listener) => listener(bot, threadId));
}

/** Calls back each time the sessions of a bot were read from the platform. */
export function onSessionsLoaded(listener: BotListener): () => void {
  sessionsListeners.add(listener);
  return () => sessionsListeners.delete(listener);
}

export function notifySessionsLoaded(bot: BotRecord): void {
  tellAll(sessionsListeners, "sessions-loaded", (listener) => listener(bot));
}

function setMark(marks: Set<string>, bot: BotRecord, threadId: string, isSet: boolean): void {
  if (marks.has(threadId) === isSet) return;
  if (isSet) marks.add(threadId);
  else marks.delete(threadId);
  emitBotFrame(bot);
  notifyThreadChange(bot, threadId);
}

function tellAll<Listener>(listeners: ReadonlySet<Listener>, name: string, tell: (listener: Listener) => void): void {
  for (const listener of [...listeners]) {
    try {
      tell(listener);
    } catch (problem) {
      console.error(`[orvane bots] ${name} listener failed:`, problem);
    }
  }
}
