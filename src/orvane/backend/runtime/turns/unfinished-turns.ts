import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { onSessionsLoaded, onThreadChange, onThreadRemoved } from "../bots/announce";
import type { BotRecord } from "../bots/bot-record";
import { openLiveThread } from "./live-stream";
import { isTurnOpen } from "./turn";

const STORAGE_KEY = "orvane.unfinished-turns.v1";
const MOST_THREADS = 50;

const threadIds = z.array(z.string());

/**
 * Follows the threads again whose turns had not ended when the last page went: only to those who listen does an agent
 * say what it waits for. Without that, a request in a thread that is not on screen would wait for ever. Ends with the
 * answer.
 */
export function followUnfinishedTurns(): () => void {
  const left = new Set(readStored(STORAGE_KEY, threadIds, []));
  /** What this page has written down, since threads change with every word. */
  const noted = new Map<string, boolean>();

  function note(threadId: string, isUnfinished: boolean): void {
    if ((noted.get(threadId) ?? false) === isUnfinished) return;
    noted.set(threadId, isUnfinished);
    const others = readStored(STORAGE_KEY, threadIds, []).filter((id) => id !== threadId);
    writeStored(STORAGE_KEY, (isUnfinished ? [...others, threadId] : others).slice(-MOST_THREADS));
  }
  async function follow(bot: BotRecord, threadId: string): Promise<void> {
    noted.set(threadId, true);
    const live = await openLiveThread(bot, threadId);
    if (!isTurnOpen(live)) note(threadId, false);
  }

  const stops = [
    onThreadChange(({ busy, waiting }, threadId) => note(threadId, busy.has(threadId) || waiting.has(threadId))),
    onThreadRemoved((_, threadId) => note(threadId, false)),
    onSessionsLoaded((bot) => {
      const unfinished = bot.sessions.map(({ session_id: id }) => id).filter((id) => left.delete(id));
      for (const threadId of unfinished) follow(bot, threadId).catch(() => {}); // it goes on trying
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
