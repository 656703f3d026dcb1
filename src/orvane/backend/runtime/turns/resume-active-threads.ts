import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { onSessionsLoaded, onThreadChange } from "../bots/bot-events";
import { type BotRecord, findSession } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { openLiveThread } from "./live-stream";

/** The storage key for the ids of threads that were working or waiting for the user when the page was last open. */
const STORAGE_KEY = "orvanebot.threadsAtWork.v1";
const MAX_THREADS = 50;

/**
 * Resubscribes to the threads that were active before the reload, so that thread lists show their status without
 * opening them. Threads whose computer has stopped are skipped. Returns a function that stops it.
 */
export function resumeActiveThreads(): () => void {
  let saved = readStored(STORAGE_KEY, z.array(z.string()), []);
  /** Saved threads that have not been resumed yet. They stay in storage until they are. */
  const left = new Set(saved);

  function resumeThreadsOf(bot: BotRecord): void {
    for (const threadId of left) {
      const session = findSession(bot, threadId);
      if (!session) continue;
      left.delete(threadId);
      if (session.status === "running") openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
    }
  }
  function persistActiveThreads(): void {
    const atWork = listBots().flatMap(({ busy, waiting }) => [...busy, ...waiting]);
    const current = [...new Set([...left, ...atWork])].slice(-MAX_THREADS);
    if (current.join() === saved.join()) return;
    saved = current;
    writeStored(STORAGE_KEY, current);
  }

  const stops = [onSessionsLoaded(resumeThreadsOf), onThreadChange(persistActiveThreads)];
  return () => {
    for (const stop of stops) stop();
  };
}
