import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { onSessionsLoaded, onThreadChange } from "../bots/announce";
import { type BotRecord, findSession } from "../bots/bot-record";
import { listBots } from "../bots/registry";
import { openLiveThread } from "./live-stream";

/** The threads that were at work, or waited for the person, when the page was last open on this device. */
const STORAGE_KEY = "orvanebot.threadsAtWork.v1";
const MOST_THREADS = 50;

/**
 * Follows those threads again, so that the lists tell of them before anybody has opened them. Of a thread whose
 * computer has stopped, the work is over.
 */
export function resumeFollowing(): () => void {
  let saved = readStored(STORAGE_KEY, z.array(z.string()), []);
  /** Until they are followed, nothing else is known of them. */
  const left = new Set(saved);

  function resume(bot: BotRecord): void {
    for (const threadId of left) {
      const session = findSession(bot, threadId);
      if (!session) continue;
      left.delete(threadId);
      if (session.status === "running") openLiveThread(bot, threadId).catch(() => {}); // it goes on trying
    }
  }
  function remember(): void {
    const atWork = listBots().flatMap(({ busy, waiting }) => [...busy, ...waiting]);
    const current = [...new Set([...left, ...atWork])].slice(-MOST_THREADS);
    if (current.join() === saved.join()) return;
    saved = current;
    writeStored(STORAGE_KEY, current);
  }

  const stops = [onSessionsLoaded(resume), onThreadChange(remember)];
  return () => {
    for (const stop of stops) stop();
  };
}
