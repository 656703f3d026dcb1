import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { reconnectRuntimeEvents } from "@/orvane/sdk/events/subscribe";
import type { BotRecord } from "../bots/bot-record";
import { findBotByThread } from "../bots/registry";
import { dropLiveRecord, getLiveRecord, type LiveThread, liveRecordFor } from "../threads/live-threads";
import { endTurnIfStopped } from "./computer/stopped-computer";
import { readComputerStatus } from "./computer/wake-computer";
import { syncLiveHistory } from "./history-sync";
import { handleRuntimeEvent } from "./runtime-events";
import { timersOf } from "./thread-timers";
import { invalidateTurnState, isTurnOpen } from "./turn";
import { fetchMissedEvents, resetSilenceTimer, startLiveWatchdog } from "./watchdog";

const WORKING_RECONNECT_MS = 3000;
const IDLE_RECONNECT_MS = 5000;
const MAX_RECONNECT_MS = 60_000;

const openings = new WeakMap<LiveThread, Promise<LiveThread>>();
/** The number of consecutive times that each thread's stream was lost or failed to open. */
const losses = new WeakMap<LiveThread, number>();

/**
 * Syncs the thread's history, then subscribes to its agent's events. Concurrent calls share one attempt. Throws if the
 * agent is unreachable, but keeps retrying in the background until it succeeds or the thread is closed.
 */
export function openLiveThread(bot: BotRecord, threadId: string): Promise<LiveThread> {
  const live = liveRecordFor(bot, threadId);
  startLiveWatchdog(live);
  return openLiveStream(live);
}

/** Drops the connection to the thread's agent, regardless of its state, and opens a new one. */
export function reconnectLiveThread(bot: BotRecord, threadId: string): Promise<LiveThread> {
  const live = liveRecordFor(bot, threadId);
  closeStream(live);
  openings.delete(live);
  invalidateTurnState(live);
  return openLiveThread(bot, threadId);
}

/**
 * Reconnects immediately instead of waiting for the next retry. Call it when the thread's computer is known to be
 * running.
 */
export function retryLiveStreamNow(threadId: string): void {
  const live = getLiveRecord(threadId);
  if (live?.stream) reconnectRuntimeEvents(live.handle.runtime);
  else if (live && losses.has(live)) openLiveStream(live).catch(ignored("it retries on its own"));
}

/**
 * Reopens a suspended stream now instead of at its next retry, if the thread's computer has been woken since. A
 * sleeping computer stays asleep: then only the messages that other devices have added are loaded. Returns at once,
 * because a computer that is being woken may take minutes.
 */
export function resumeLiveStream(threadId: string): void {
  const live = getLiveRecord(threadId);
  if (live && !live.stream && losses.has(live)) void reopenStreamUnlessStopped(live);
}

/** Unsubscribes from the thread's agent. The thread's rows are kept. */
export function closeLiveThread(threadId: string): void {
  const live = getLiveRecord(threadId);
  if (!live) return;
  closeStream(live);
  timersOf(live).dispose();
  dropLiveRecord(threadId);
}

async function openLiveStream(live: LiveThread): Promise<LiveThread> {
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
        if (event.type !== "server.heartbeat") resetSilenceTimer(live);
        handleRuntimeEvent(live, event);
      },
      onDisconnect: () => void suspendStreamIfAsleep(live),
      onGapRehydrate(gapMs) {
        console.info(`[orvane live] stream gap ${gapMs}ms on ${threadId} — re-syncing`);
        invalidateTurnState(live);
        fetchMissedEvents(live);
      },
      onParked: ({ consecutiveFailures, lastError }) =>
        handleStreamLost(live, `parked after ${consecutiveFailures} failures: ${lastError}`),
    });
    if (getLiveRecord(threadId) === live && !live.stream) live.stream = stream;
    else stream.close();
    timersOf(live).stop("reopen");
    losses.delete(live);
    return live;
  } catch (error) {
    handleStreamLost(live, reasonOf(error));
    throw error;
  }
}

/**
 * Suspends the stream if it was lost because the computer is asleep. Reconnecting would fail until the computer wakes.
 */
async function suspendStreamIfAsleep(live: LiveThread): Promise<void> {
  if (isTurnOpen(live) || (await readComputerStatus(live.bot, live.threadId)) !== "stopped") return;
  if (live.stream && !isTurnOpen(live)) suspendLiveStream(live);
}

function handleStreamLost(live: LiveThread, reason: string): void {
  // Work that was in flight when the thread was deleted may have reopened it.
  if (!findBotByThread(live.threadId)) {
    closeLiveThread(live.threadId);
    return;
  }
  const pause = suspendLiveStream(live);
  if (pause) console.warn(`[orvane live] stream lost for ${live.threadId} (${reason}); re-opening in ${pause / 1000}s`);
}

/**
 * Closes the stream and reopens it later, once the computer is not stopped. Returns the pause in milliseconds, or
 * undefined if a reopening is already scheduled.
 */
export function suspendLiveStream(live: LiveThread): number | undefined {
  closeStream(live);
  invalidateTurnState(live);
  const lost = losses.get(live) ?? 0;
  const pause = isTurnOpen(live) ? WORKING_RECONNECT_MS : Math.min(MAX_RECONNECT_MS, IDLE_RECONNECT_MS * 2 ** lost);
  if (!timersOf(live).startUnlessRunning("reopen", pause, () => void reopenStreamUnlessStopped(live))) return undefined;
  losses.set(live, lost + 1);
  return pause;
}

async function reopenStreamUnlessStopped(live: LiveThread): Promise<void> {
  const isStopped = await endTurnIfStopped(live);
  if (live.stream || getLiveRecord(live.threadId) !== live) return;
  if (isStopped) suspendLiveStream(live);
  else await openLiveStream(live).catch(ignored("it retries on its own"));
}

function closeStream(live: LiveThread): void {
  live.stream?.close();
  delete live.stream;
}
