import { ignored } from "@shared/errors/ignored";
import type { RuntimeError } from "@shared/runtime/messages";
import { findSession } from "../bots/bot-record";
import { removeIfDeleted } from "../bots/remove-if-deleted";
import type { LiveThread } from "../threads/live-threads";
import { endTurnIfStopped } from "./computer/stopped-computer";
import { readComputerStatus, wakeThreadComputer } from "./computer/wake-computer";
import { checkRunaway } from "./effects/stop-runaway";
import { syncLiveHistory } from "./history-sync";
import { inferTurnState, isStalled, lastLiveActivityAt } from "./infer-turn-state";
import { resolveShownRequests } from "./requests/ask";
import { isMessageInFlight } from "./send/send-trackers";
import { timersOf } from "./thread-timers";
import { isTurnOpen, type TurnState, turnState } from "./turn";
import { failTurn } from "./turn-failure";

/**
 * How often each thread is checked. It equals the shortest refresh interval below, because the same timer polls working
 * threads.
 */
const WATCHDOG_INTERVAL_MS = 2000;
const DELETION_CHECK_DELAY_MS = 5000;

/** How long a thread may be silent before its history is fetched, for each of the following four states. */
const NO_STREAM_REFRESH_MS = 2000;
const WORKING_REFRESH_MS = 6000;
const STREAM_LOST_REFRESH_MS = 8000;
const IDLE_REFRESH_MS = 30_000;

/** How long an idle thread is watched after it was last opened. */
const WATCHDOG_LIFETIME_MS = 10 * 60_000;

interface Watch {
  openedAt: number;
  /** The time of the agent's last event. */
  lastEventAt: number;
  /** The time of the last history check. */
  checkedAt: number;
}

/** Threads whose computer the watchdog is currently trying to wake. */
const waking = new WeakSet<LiveThread>();

const watches = new WeakMap<LiveThread, Watch>();

/** Whether the thread has been silent long enough that events may have been missed. */
function isRefreshDue(state: TurnState, hasStream: boolean, silentMs: number, openMs: number): boolean {
  if (state === "working") return silentMs >= (hasStream ? WORKING_REFRESH_MS : NO_STREAM_REFRESH_MS);
  if (!hasStream) return silentMs >= STREAM_LOST_REFRESH_MS;
  const isWatched = state === "waiting" || openMs < WATCHDOG_LIFETIME_MS;
  return isWatched && silentMs >= IDLE_REFRESH_MS;
}

/** Resets the thread's silence timer. Call on each agent event. */
export function resetSilenceTimer(live: LiveThread): void {
  const watch = watches.get(live);
  if (watch) watch.lastEventAt = Date.now();
}

/**
 * Starts the watchdog, which fetches the history whenever the thread is silent for too long, to catch missed events.
 */
export function startLiveWatchdog(live: LiveThread): void {
  const now = Date.now();
  const watch = watches.get(live) ?? { openedAt: now, lastEventAt: now, checkedAt: now };
  watch.openedAt = now;
  watches.set(live, watch);
  timersOf(live).startUnlessRunning("watchdog", WATCHDOG_INTERVAL_MS, () => checkTurn(live, watch));
}

function checkTurn(live: LiveThread, watch: Watch): void {
  timersOf(live).startUnlessRunning("watchdog", WATCHDOG_INTERVAL_MS, () => checkTurn(live, watch));
  const now = Date.now();
  const silentMs = now - Math.max(watch.lastEventAt, watch.checkedAt);
  if (!isRefreshDue(turnState(live), live.stream !== undefined, silentMs, now - watch.openedAt)) return;
  watch.checkedAt = now;
  if (live.stream || isTurnOpen(live)) fetchMissedEvents(live);
  else void fetchMissedEventsUnlessStopped(live);
}

/** Without an event stream, the runtime's URL may be unknown, and resolving it would start a stopped computer. */
async function fetchMissedEventsUnlessStopped(live: LiveThread): Promise<void> {
  if (findSession(live.bot, live.threadId)?.status === "stopped") return;
  if ((await readComputerStatus(live.bot, live.threadId)) === "running") fetchMissedEvents(live);
}

/**
 * Fetches the history to catch missed events. If the agent is unreachable, checks for a deleted thread or a stopped
 * computer.
 */
export function fetchMissedEvents(live: LiveThread): void {
  const watch = watches.get(live);
  if (!watch) return;
  watch.checkedAt = Date.now();
  syncLiveHistory(live).then(
    () => {
      checkRunaway(live);
      resolveShownRequests(live);
      endSilentTurn(live, watch.lastEventAt);
    },
    async () => {
      timersOf(live).startUnlessRunning("gone", DELETION_CHECK_DELAY_MS, () => {
        removeIfDeleted(live.bot, live.threadId).catch(ignored("the next failed fetch retries this"));
      });
      if ((await endTurnIfStopped(live)) === false) await wakeFailedComputer(live);
    },
  );
}

/** Fetches the history if the thread has been silent for `silentMs`. Call it when events were expected. */
export function fetchEventsIfSilent(live: LiveThread, silentMs: number): void {
  const watch = watches.get(live);
  if (watch && Date.now() - watch.lastEventAt > silentMs) fetchMissedEvents(live);
}

function endSilentTurn(live: LiveThread, lastEventAt: number): void {
  if (turnState(live) !== "working" || isMessageInFlight(live)) return;
  const { messages } = live.conversation;
  // While this computer was asleep or offline, the agent's work shows only in the fetched history.
  const activeAt = Math.max(lastEventAt, lastLiveActivityAt(messages));
  if (!isStalled(inferTurnState(messages), Date.now() - activeAt)) return;
  failTurn(live, interruptionError("The bot took your message and has not been heard of since. Send it again."));
}

/**
 * Wakes a computer that failed mid-turn, so that the agent can report the outcome. Fails the turn if it does not
 * start.
 */
async function wakeFailedComputer(live: LiveThread): Promise<void> {
  if (!isTurnOpen(live) || isMessageInFlight(live) || waking.has(live)) return;
  waking.add(live);
  const stage = await wakeThreadComputer(live.bot, live.threadId).catch(String);
  waking.delete(live);
  if (stage === undefined || stage === "ready" || !isTurnOpen(live)) return;
  failTurn(live, interruptionError("The bot's computer stopped before it had finished, and does not start again."));
}

function interruptionError(message: string): RuntimeError {
  return { name: "BrokenOffError", data: { message } };
}
