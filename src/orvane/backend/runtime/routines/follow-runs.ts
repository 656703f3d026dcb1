import { ignored } from "@shared/errors/ignored";
import { translate } from "@/lib/language/translate";
import { isActiveRun } from "@/lib/routines/run-status";
import { lastOpenTime } from "../bots/boot-cache";
import { emitBotFrame, onThreadWaitingChange, setThreadUnread } from "../bots/bot-events";
import { type BotRecord, findSession } from "../bots/bot-record";
import { firstValidTime } from "../bots/platform-records";
import { listBots } from "../bots/registry";
import { reloadBotSessions } from "../bots/thread-sessions";
import { getLiveRecord } from "../threads/live-threads";
import { openLiveThread } from "../turns/live-stream";
import { notifyThread } from "../turns/notify";
import { isTurnOpen, onTurnEnd } from "../turns/turn";
import { findRuns, onTriggersListed, publishChanges, refreshAutomations } from "./automations";
import { nextTriggerRunAt } from "./trigger-schedule";
import { lastRunOfTrigger } from "./trigger-views";
import { type Trigger, triggerIdOf } from "./triggers";

/** How long the platform may take to start a due run. */
const START_DELAY_MS = 700;
const CHECK_MIN_MS = 1000;
const CHECK_MAX_MS = 30_000;
/**
 * The number of checks for a run that has not started on time. Together, they take about nine minutes: this machine's
 * clock may be that far ahead of the platform's.
 */
const LATE_CHECKS_MAX = 25;
/** The longest timer for a future run. Timers stop while the machine sleeps, so the clock must be checked regularly. */
const CLOCK_CHECK_MS = 60_000;
const WEBHOOK_POLL_MS = 30_000;
const FOCUS_REFRESH_MIN_MS = 5000;

/** The scheduled fetch of a bot's triggers. */
interface Watch {
  readonly timer: ReturnType<typeof setTimeout> | undefined;
  readonly dueAt: number;
  /** The number of consecutive checks for a run that is late or in progress. */
  readonly checks: number;
}

/**
 * Tracks runs that the platform starts. Fetches a bot's triggers when a run is due, and until it has ended. Connects to
 * the run's thread, so that the run's requests are answered or shown. Returns a function that stops the tracking.
 */
export function followRuns(): () => void {
  const watches = new Map<BotRecord, Watch>();
  /** The runs that are already followed, each with the request that lists its thread, if there is one. */
  const followed = new Map<string, Promise<void> | undefined>();
  /** Runs that were in progress before their thread was connected, by thread id, until the page sees a turn end. */
  const unseen = new Map<string, string>();
  /**
   * The runs that another tab has followed. A hidden tab notices them later, and must not report a result that the user
   * may have read.
   */
  const followedElsewhere = new Set<unknown>();
  const otherTabs = new BroadcastChannel("orvanebot.followedRuns");
  otherTabs.onmessage = ({ data }) => void followedElsewhere.add(data);
  const webhookBots = new Set<BotRecord>();
  /**
   * The ids of the threads that existed when the triggers were first listed, or whose run has been handled.
   * `bot.sessions` cannot show whether a run is new, because it may have been reloaded before the run was handled.
   */
  const known = new Set<string>();
  let listedAt = 0;

  function refreshTriggers(bots?: readonly BotRecord[]): void {
    if (!bots) listedAt = Date.now();
    refreshAutomations(bots).catch(ignored("logged, and tried again at the next occasion"));
  }

  /**
   * Fetches a bot's triggers, which schedules the next fetch. If that fails, it tries again, because the network may
   * not be up yet when the machine wakes.
   */
  function refreshDueTriggers(bot: BotRecord): void {
    const watch = watches.get(bot);
    if (!watch || !listBots().includes(bot)) return;
    watches.set(bot, { ...watch, timer: setTimeout(refreshDueTriggers, CHECK_MAX_MS, bot) });
    refreshTriggers([bot]);
  }

  function handleListedTriggers(bot: BotRecord, triggers: readonly Trigger[]): void {
    const isFirstList = !watches.has(bot);
    if (isFirstList) for (const { session_id: threadId } of bot.sessions) known.add(threadId);
    for (const trigger of triggers) void followLastRun(bot, trigger, isFirstList);
    if (triggers.some(({ type, enabled }) => type === "webhook" && enabled)) webhookBots.add(bot);
    else webhookBots.delete(bot);
    scheduleRefresh(bot, triggers);
  }

  function scheduleRefresh(bot: BotRecord, triggers: readonly Trigger[]): void {
    const now = Date.now();
    const { timer, dueAt = Number.POSITIVE_INFINITY, checks = 0 } = watches.get(bot) ?? {};
    clearTimeout(timer);
    const isLate = dueAt <= now && checks < LATE_CHECKS_MAX && !triggers.some((trigger) => firedAt(trigger) >= dueAt);
    if (isLate || triggers.some((trigger) => isRunning(bot, trigger))) {
      const pause = Math.min(CHECK_MAX_MS, CHECK_MIN_MS * 1.5 ** checks);
      watches.set(bot, { timer: setTimeout(refreshDueTriggers, pause, bot), dueAt, checks: checks + 1 });
      return;
    }
    const next = Math.min(...triggers.map((trigger) => nextTriggerRunAt(trigger, now) ?? Number.POSITIVE_INFINITY));
    const pause = Math.min(next - now + START_DELAY_MS, CLOCK_CHECK_MS);
    const checkClock = () => (Date.now() < next ? scheduleRefresh(bot, triggers) : refreshDueTriggers(bot));
    const isPlanned = next < Number.POSITIVE_INFINITY;
    watches.set(bot, { timer: isPlanned ? setTimeout(checkClock, pause) : undefined, dueAt: next, checks: 0 });
  }

  /**
   * Loads the thread of a new run, and connects to it while the run is in progress. Notifies the user of a run
   * that has already ended. If it may have ended before the page was opened, there is no notification, but the thread
   * is marked as unread if the run started while the app was closed.
   */
  async function followLastRun(bot: BotRecord, trigger: Trigger, isFirstList: boolean): Promise<void> {
    const { session_id: threadId } = trigger;
    const run = `${triggerIdOf(bot, trigger)} ${firedAt(trigger)}`;
    if (!threadId) return;
    if (followed.has(run)) {
      await followed.get(run); // a short run may end before its new thread is listed
      if (unseen.get(threadId) === run) reportUnseenEnd(bot, threadId, trigger);
      return;
    }
    followed.set(run, undefined);
    const shownRuns = findRuns();
    const isNewThread = !known.has(threadId);
    known.add(threadId);
    otherTabs.postMessage(run);
    const isInProgress = isRunning(bot, trigger);
    if (isInProgress && !getLiveRecord(threadId)?.stream) unseen.set(threadId, run);
    if (isInProgress || !findSession(bot, threadId)) {
      const listing = reloadBotSessions(bot).catch(() => {
        followed.delete(run);
        unseen.delete(threadId);
      });
      followed.set(run, listing);
      await listing;
      emitBotFrame(bot);
    }
    const session = findSession(bot, threadId);
    if (!session) return;
    import("./missed-runs")
      .then(({ restoreMissedRuns }) => restoreMissedRuns(bot, trigger, shownRuns))
      .catch(ignored("the next start looks for them again"));
    if (isFirstList) markRunsWhileClosed(bot, trigger);
    const skipped = skippedRuns(bot, trigger, known);
    for (const skippedId of skipped) known.add(skippedId);
    // Check for a live record instead of a stream, because a new thread that the user has opened gets its stream only
    // when its computer is awake.
    const unopened = skipped.filter((skippedId) => !getLiveRecord(skippedId));
    const isOwnThread = isNewThread && session.metadata?.trigger_slug === trigger.slug;
    const isSeen = isOwnThread ? getLiveRecord(threadId) : getLiveRecord(threadId)?.stream;
    if (!isFirstList && !followedElsewhere.has(run)) markUnread(bot, unopened);
    if (isInProgress) openLiveThread(bot, threadId).catch(ignored("it retries on its own"));
    else if (!isFirstList && !followedElsewhere.has(run) && !isSeen) reportMissedRun(bot, threadId, trigger);
  }

  /** Reports a run that has ended while the page was connecting to its thread: then no event reports the turn's end. */
  function reportUnseenEnd(bot: BotRecord, threadId: string, trigger: Trigger): void {
    const live = getLiveRecord(threadId);
    if (isRunning(bot, trigger) || (live && isTurnOpen(live))) return;
    const run = unseen.get(threadId);
    unseen.delete(threadId);
    if (findSession(bot, threadId) && !followedElsewhere.has(run)) reportMissedRun(bot, threadId, trigger);
  }

  const onFocus = () => {
    if (Date.now() - listedAt > FOCUS_REFRESH_MIN_MS) refreshTriggers();
  };
  window.addEventListener("focus", onFocus);
  // Poll even while the page is hidden, because the user then depends on the notification of a run's request.
  const webhookTimer = setInterval(() => {
    const bots = listBots().filter((bot) => webhookBots.has(bot));
    if (bots.length > 0) refreshTriggers(bots);
  }, WEBHOOK_POLL_MS);
  const stops = [
    onTriggersListed(handleListedTriggers),
    onThreadWaitingChange(publishChanges),
    onTurnEnd(({ bot, threadId }) => {
      unseen.delete(threadId);
      const current = watches.get(bot);
      if (!current || current.checks === 0) return;
      watches.set(bot, { ...current, checks: 1 });
      refreshTriggers([bot]);
    }),
    () => clearInterval(webhookTimer),
    () => otherTabs.close(),
    () => window.removeEventListener("focus", onFocus),
  ];
  return () => {
    for (const stop of stops) stop();
    for (const { timer } of watches.values()) clearTimeout(timer);
  };
}

/** Marks a run's thread as unread and notifies the user, as happens at the end of a turn that the page has followed. */
function reportMissedRun(bot: BotRecord, threadId: string, trigger: Trigger): void {
  const run = lastRunOfTrigger(bot, trigger);
  if (!run || run.status === "cancelled") return;
  if (setThreadUnread(bot, threadId, true)) emitBotFrame(bot);
  const hasFailed = run.status === "failed";
  const title = translate(hasFailed ? "notification.failed" : "notification.finished", { name: bot.project.name });
  notifyThread({ bot, threadId }, hasFailed ? "turn-failed" : "done", title, run.error ?? trigger.name);
}

/** Marks threads as unread if their run was started by the trigger while the app was closed, and has ended. */
function markRunsWhileClosed(bot: BotRecord, trigger: Trigger): void {
  const closedAt = lastOpenTime() ?? Number.POSITIVE_INFINITY;
  const run = lastRunOfTrigger(bot, trigger);
  if (!run?.threadId || firedAt(trigger) <= closedAt) return;
  const older = bot.sessions.filter(({ created_at }) => (firstValidTime(created_at) ?? 0) <= closedAt);
  markUnread(bot, skippedRuns(bot, trigger, new Set(older.map(({ session_id }) => session_id))));
  if (run.status === "completed" || run.status === "failed") setThreadUnread(bot, run.threadId, true);
  emitBotFrame(bot);
}

/**
 * Returns the ids of threads from earlier runs that are not in `known`. They would otherwise be missed, because a
 * trigger contains only its last run, and a webhook may have started several since the last fetch.
 */
function skippedRuns(bot: BotRecord, { slug, session_id: lastId }: Trigger, known: ReadonlySet<string>): string[] {
  const createdAt = (threadId: string | null | undefined) =>
    firstValidTime(findSession(bot, threadId ?? "")?.created_at) ?? 0;
  return bot.sessions
    .filter(({ session_id: id, metadata }) => metadata?.trigger_slug === slug && !known.has(id))
    .map(({ session_id: id }) => id)
    .filter((id) => createdAt(id) < createdAt(lastId));
}

function markUnread(bot: BotRecord, threadIds: readonly string[]): void {
  for (const threadId of threadIds) setThreadUnread(bot, threadId, true);
  if (threadIds.length > 0) emitBotFrame(bot);
}

function isRunning(bot: BotRecord, trigger: Trigger): boolean {
  const run = lastRunOfTrigger(bot, trigger);
  return run !== undefined && isActiveRun(run);
}

function firedAt({ last_fired_at }: Trigger): number {
  return firstValidTime(last_fired_at ?? undefined) ?? 0;
}
