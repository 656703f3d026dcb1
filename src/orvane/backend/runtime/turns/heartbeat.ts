import type { RuntimeError } from "@shared/runtime/messages";
import { noticeIfGone } from "../bots/notice-gone";
import type { LiveThread } from "../threads/live-threads";
import { wakeThreadComputer } from "./computer/wake-computer";
import { checkRunaway } from "./guards/stop-runaway";
import { syncLiveHistory } from "./history-sync";
import { isMessageUnderWay } from "./send/send-trackers";
import { timersOf } from "./thread-timers";
import { isTurnOpen, type TurnState, turnState } from "./turn";
import { failTurn } from "./turn-failure";
import { isBrokenOff, turnSignOf } from "./turn-signs";

const LOOKS_EVERY_MS = 2000;
const ASKS_IF_GONE_AFTER_MS = 5000;

/** How long a thread may be silent before its history is read. */
const SILENCE_WITHOUT_STREAM_MS = 2000;
const SILENCE_OF_WORKING_MS = 6000;
const SILENCE_OF_IDLE_MS = 30_000;

/** An idle thread is watched for as long after somebody has opened it. */
const WATCHED_MS = 10 * 60_000;

interface Watch {
  openedAt: number;
  /** When the agent last said something. */
  heardAt: number;
  /** When that was last made sure of. */
  checkedAt: number;
}

/** Threads whose computer is being looked for. */
const searched = new WeakSet<LiveThread>();

const watches = new WeakMap<LiveThread, Watch>();

/** Whether a thread has been silent for so long that something may have been missed. */
function isReadingDue(state: TurnState, hasStream: boolean, silentMs: number, openMs: number): boolean {
  if (state === "working") return silentMs >= (hasStream ? SILENCE_OF_WORKING_MS : SILENCE_WITHOUT_STREAM_MS);
  // An idle thread's lost stream is opened again, which begins with a reading.
  const isWatched = state === "waiting" || (hasStream && openMs < WATCHED_MS);
  return isWatched && silentMs >= SILENCE_OF_IDLE_MS;
}

/** The agent has said something. */
export function noteLife(live: LiveThread): void {
  const watch = watches.get(live);
  if (watch) watch.heardAt = Date.now();
}

/** Looks after a thread that was opened: as long as it is live, nothing that happens in it stays unseen. */
export function watchThread(live: LiveThread): void {
  const now = Date.now();
  const watch = watches.get(live) ?? { openedAt: now, heardAt: now, checkedAt: now };
  watch.openedAt = now;
  watches.set(live, watch);
  timersOf(live).once("heartbeat", LOOKS_EVERY_MS, () => look(live, watch));
}

function look(live: LiveThread, watch: Watch): void {
  timersOf(live).once("heartbeat", LOOKS_EVERY_MS, () => look(live, watch));
  const now = Date.now();
  const silentMs = now - Math.max(watch.heardAt, watch.checkedAt);
  if (isReadingDue(turnState(live), live.stream !== undefined, silentMs, now - watch.openedAt)) checkOnThread(live);
}

/** Reads what the events may not have told, and finds out what has become of a turn whose agent does not answer. */
export function checkOnThread(live: LiveThread): void {
  const watch = watches.get(live);
  if (!watch) return;
  watch.checkedAt = Date.now();
  syncLiveHistory(live).then(
    () => {
      checkRunaway(live);
      endSilentTurn(live, Date.now() - watch.heardAt);
    },
    () => {
      timersOf(live).once("gone", ASKS_IF_GONE_AFTER_MS, () => {
        noticeIfGone(live.bot, live.threadId).catch(() => {}); // the next failed reading asks again
      });
      return lookForComputer(live);
    },
  );
}

function endSilentTurn(live: LiveThread, silentMs: number): void {
  if (turnState(live) !== "working" || isMessageUnderWay(live)) return;
  if (!isBrokenOff(turnSignOf(live.conversation.messages), silentMs)) return;
  failTurn(live, brokenOff("The bot took your message and has not been heard of since. Send it again."));
}

/** A computer that stopped in the middle of a turn is woken, so that the agent can tell what has become of it. */
async function lookForComputer(live: LiveThread): Promise<void> {
  if (!isTurnOpen(live) || isMessageUnderWay(live) || searched.has(live)) return;
  searched.add(live);
  const stage = await wakeThreadComputer(live.bot, live.threadId);
  searched.delete(live);
  if (stage === undefined || stage === "ready" || !isTurnOpen(live)) return;
  failTurn(live, brokenOff("The bot's computer stopped before it had finished, and does not start again."));
}

function brokenOff(message: string): RuntimeError {
  return { name: "BrokenOffError", data: { message } };
}
