import { reasonOf } from "@shared/problems/reason";
import { reconnectRuntimeEvents } from "@/orvane/sdk/events/subscribe";
import type { BotRecord } from "../bots/bot-record";
import { findBotByThread } from "../bots/registry";
import { dropLiveRecord, getLiveRecord, type LiveThread, liveRecordFor } from "../threads/live-threads";
import { checkOnThread, noteLife, watchThread } from "./heartbeat";
import { noteMissedEvents, syncLiveHistory } from "./history-sync";
import { handleRuntimeEvent } from "./runtime-events";
import { timersOf } from "./thread-timers";
import { isTurnOpen } from "./turn";

const REOPENS_WORKING_AFTER_MS = 3000;
const REOPENS_IDLE_AFTER_MS = 5000;
const REOPENS_AT_LEAST_EVERY_MS = 60_000;

const openings = new WeakMap<LiveThread, Promise<LiveThread>>();
/** How often in a row a stream was lost or could not be opened. */
const losses = new WeakMap<LiveThread, number>();

/**
 * Follows the thread's agent from now on: reads its history, then listens. Whoever asks meanwhile joins. Fails when the
 * agent cannot be reached just now; that is tried again until it works or the thread is closed.
 */
export function openLiveThread(bot: BotRecord, threadId: string): Promise<LiveThread> {
  const live = liveRecordFor(bot, threadId);
  watchThread(live);
  return follow(live);
}

/** Gives up the connection to the thread's agent, whatever state that is in, and makes a new one. */
export function reconnectLiveThread(bot: BotRecord, threadId: string): Promise<LiveThread> {
  const live = liveRecordFor(bot, threadId);
  closeStream(live);
  openings.delete(live);
  noteMissedEvents(live);
  return openLiveThread(bot, threadId);
}

/** The thread's computer is known to run: a connection that was lost does not wait for its next attempt. */
export function hurryLiveThread(threadId: string): void {
  const live = getLiveRecord(threadId);
  if (live?.stream) reconnectRuntimeEvents(live.handle.runtime);
  else if (live && losses.has(live)) follow(live).catch(() => {}); // it goes on trying
}

/** Stops following the thread. Its rows stay. */
export function closeLiveThread(threadId: string): void {
  const live = getLiveRecord(threadId);
  if (!live) return;
  closeStream(live);
  timersOf(live).end();
  dropLiveRecord(threadId);
}

async function follow(live: LiveThread): Promise<LiveThread> {
  if (live.stream) return live;
  const joined = openings.get(live);
  if (joined) return joined;
  const opening = openStream(live).finally(() => {
    if (openings.get(live) === opening) openings.delete(live);
  });
  openings.set(live, opening);
  return opening;
}

async function openStream(live: LiveThread): Promise<LiveThread> {
  const { threadId } = live;
  try {
    await syncLiveHistory(live);
    const stream = await live.handle.stream({
      onEvent(event) {
        if (event.type !== "server.heartbeat") noteLife(live);
        handleRuntimeEvent(live, event);
      },
      onGapRehydrate(gapMs) {
        console.info(`[orvane live] stream gap ${gapMs}ms on ${threadId} — re-syncing`);
        noteMissedEvents(live);
        checkOnThread(live);
      },
      onParked: ({ consecutiveFailures, lastError }) =>
        reopenLater(live, `parked after ${consecutiveFailures} failures: ${lastError}`),
    });
    if (getLiveRecord(threadId) === live && !live.stream) live.stream = stream;
    else stream.close();
    timersOf(live).stop("reopen");
    losses.delete(live);
    return live;
  } catch (problem) {
    reopenLater(live, reasonOf(problem));
    throw problem;
  }
}

function reopenLater(live: LiveThread, reason: string): void {
  // What was under way when the thread was deleted may have opened it once more.
  if (!findBotByThread(live.threadId)) {
    closeLiveThread(live.threadId);
    return;
  }
  closeStream(live);
  noteMissedEvents(live);
  const lost = losses.get(live) ?? 0;
  const pause = isTurnOpen(live)
    ? REOPENS_WORKING_AFTER_MS
    : Math.min(REOPENS_AT_LEAST_EVERY_MS, REOPENS_IDLE_AFTER_MS * 2 ** lost);
  const isFirst = timersOf(live).once("reopen", pause, () => {
    follow(live).catch(() => {});
  });
  if (!isFirst) return;
  losses.set(live, lost + 1);
  console.warn(`[orvane live] stream lost for ${live.threadId} (${reason}); re-opening in ${pause / 1000}s`);
}

function closeStream(live: LiveThread): void {
  live.stream?.close();
  delete live.stream;
}
