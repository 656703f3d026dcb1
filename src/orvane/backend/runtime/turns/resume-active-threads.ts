import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { onSessionsLoaded, onThreadChange } from "../bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { readSavedRuntimeHistory } from "../history/saved-history";
import { Conversation } from "../threads/conversation";
import { getLiveRecord } from "../threads/live-threads";
import { loadThreadIfStale } from "../threads/open-thread";
import { inferTurnState } from "./infer-turn-state";
import { openLiveThread } from "./live-stream";

/** The storage key for the ids of threads that were working or waiting for the user when the page was last open. */
const STORAGE_KEY = "orvanebot.threadsAtWork.v1";
/** The maximum number of threads to subscribe to, because each one keeps an event stream open. */
const MAX_THREADS = 50;

/** How long to wait after the thread lists have loaded, so that the first screen's requests go first. */
const CHECK_DELAY_MS = 1000;

/**
 * Resubscribes to the threads that were active before the reload, and subscribes to those that another device has left
 * active, so that thread lists show their status without opening them. Computers that have stopped are not woken.
 * Returns a function that stops it.
 */
export function resumeActiveThreads(): () => void {
  let saved = readStored(STORAGE_KEY, z.array(z.string()), []);
  /** Saved threads that have not been resumed yet. They stay in storage until they are. */
  const left = new Set(saved);
  /** The threads that were already checked for an open turn, each with its `updated_at` at that time. */
  const checked = new Set<string>();
  let check: ReturnType<typeof setTimeout> | undefined;

  function resumeThreadsOf(bot: BotRecord): void {
    for (const threadId of left) {
      const session = findSession(bot, threadId);
      if (!session) continue;
      left.delete(threadId);
      if (session.status === "running") openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
      else void loadThreadIfStale(bot, threadId); // a reply from while the page was closed marks the thread as unread
    }
  }
  async function followThreadsOfOtherDevices(): Promise<void> {
    let followed = activeThreads().length;
    for (const bot of listBots()) {
      for (const { session_id: threadId, status, is_owner, updated_at } of bot.sessions) {
        if (followed >= MAX_THREADS) return;
        const isOwnAndRunning = status === "running" && is_owner !== false;
        const version = `${threadId} ${updated_at}`;
        if (!isOwnAndRunning || checked.has(version) || getLiveRecord(threadId)?.stream) continue;
        checked.add(version);
        if (!(await hasOpenTurn(bot, threadId))) continue;
        followed += 1;
        openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
      }
    }
  }
  function persistActiveThreads(): void {
    const current = [...new Set([...left, ...activeThreads()])].slice(-MAX_THREADS);
    if (current.join() === saved.join()) return;
    saved = current;
    writeStored(STORAGE_KEY, current);
  }

  const stops = [
    onSessionsLoaded((bot) => {
      resumeThreadsOf(bot);
      clearTimeout(check);
      check = setTimeout(followThreadsOfOtherDevices, CHECK_DELAY_MS);
    }),
    onThreadChange(persistActiveThreads),
    () => clearTimeout(check),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function activeThreads(): readonly string[] {
  return listBots().flatMap(({ busy, waiting }) => [...busy, ...waiting]);
}

/** Whether the thread's newest saved message belongs to an open turn. Does not wake the computer. */
async function hasOpenTurn(bot: BotRecord, threadId: string): Promise<boolean> {
  const conversation = new Conversation();
  conversation.mergeRuntimeMessages((await readSavedRuntimeHistory(botIdOf(bot), threadId, 1)) ?? []);
  return inferTurnState(conversation.messages) !== "over";
}
