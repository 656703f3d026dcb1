import { newId } from "../agent/conversation";
import { previousRunNote, withoutPreviousRun } from "../agent/previous-run";
import type { Projects } from "../projects/service";
import type { Collection } from "../records/collection";
import { Scheduler } from "./scheduler";
import { keyOf, nextRunOf, type PendingRun, type Trigger } from "./trigger-records";

const ANSWER_LENGTH_MAX = 4000;
const WAITING_MAX = 100;
const RETRY_MS = 60_000;
/** How often to check whether a webhook's run has begun to wait for the user. */
const ASKING_CHECK_MS = 1000;

export interface TriggerRuns {
  /** Stores a new or changed trigger, and schedules its next run. */
  save(trigger: Trigger): Trigger;
  /**
   * Starts a run, or queues it behind the current one. Returns undefined if too many are queued or the bot was deleted.
   */
  start(trigger: Trigger, source: PendingRun["source"], prompt?: string): PendingRun | undefined;
  /** Disables the triggers of people who have left the bot's account, because nothing may run on their behalf. */
  switchOffAbandoned(): void;
  /** Removes the schedule and the queued runs of a deleted trigger. A run in progress continues. */
  forget(trigger: Trigger): void;
  stop(): void;
}

/**
 * Runs triggers, with at most one run of each at a time. There is one exception: once the run of a webhook waits for
 * the user, who may be away for days, the next one starts, unless it uses the same thread. A run is persisted before it
 * starts, and continues from its record after a crash, so that it happens exactly once.
 */
export function openTriggerRuns(
  triggers: Collection<Trigger>,
  runs: Collection<PendingRun>,
  { unattended, findThread, isBotAccessibleTo }: Pick<Projects, "unattended" | "findThread" | "isBotAccessibleTo">,
): TriggerRuns {
  const scheduler = new Scheduler(runDue);
  /** The message ids of unfinished webhook runs that have waited for the user. They do not delay the next runs. */
  const overtaken = new Set<string>();
  let isStopped = false;

  switchOffAbandoned();
  for (const key of new Set(runs.values().map(keyOf))) {
    const hasStartedOnlyRun = pendingOf(key).some(({ source }) => source === "schedule") && triggers.get(key)?.runAt;
    if (hasStartedOnlyRun) changeTrigger(key, { isFinished: true });
    void processPendingRuns(key);
  }
  for (const trigger of triggers.values()) {
    const { nextRunAt, isEnabled, isFinished, type } = trigger;
    if (nextRunAt && nextRunAt > Date.now()) scheduler.schedule(keyOf(trigger), nextRunAt);
    else if (type === "cron" && isEnabled && !isFinished) save(trigger);
  }
  return {
    save,
    start,
    switchOffAbandoned,
    forget(trigger) {
      const key = keyOf(trigger);
      scheduler.schedule(key, null);
      for (const { messageId } of queueOf(key).slice(1)) runs.remove(messageId);
    },
    stop() {
      isStopped = true;
      scheduler.stop();
    },
  };

  function switchOffAbandoned(): void {
    for (const trigger of triggers.values()) {
      if (trigger.isEnabled && !isBotAccessibleTo(trigger.projectId, trigger.ownerId))
        save({ ...trigger, isEnabled: false });
    }
  }

  function save(changed: Trigger): Trigger {
    const trigger = { ...changed, nextRunAt: nextRunOf(changed) };
    triggers.put(keyOf(trigger), trigger);
    scheduler.schedule(keyOf(trigger), trigger.nextRunAt);
    return trigger;
  }

  function runDue(key: string): void {
    const due = triggers.get(key);
    // Queue at most one scheduled run behind an unfinished one; further due times are skipped.
    if (due && pendingOf(key).length < 2) start(due, "schedule");
    const trigger = triggers.get(key);
    if (trigger) save({ ...trigger, isFinished: trigger.runAt !== null });
  }

  function start(trigger: Trigger, source: PendingRun["source"], prompt?: string): PendingRun | undefined {
    const key = keyOf(trigger);
    const { projectId, ownerId, slug, agentName, name } = trigger;
    if (!isBotAccessibleTo(projectId, ownerId) || pendingOf(key).length > WAITING_MAX) return undefined;
    const isFirst = queueOf(key).length === 0;
    const sessionId = pinnedThreadOf(trigger) ?? crypto.randomUUID();
    const run = {
      projectId,
      slug,
      source,
      prompt: prompt ?? null,
      sessionId,
      messageId: newId("msg"),
      startedAt: null,
    };
    runs.put(run.messageId, run);
    unattended.addThread({
      sessionId,
      projectId,
      ownerId,
      agentName,
      customName: name,
      origin: source === "webhook" ? "trigger" : "schedule",
      metadata: { trigger_source: source, trigger_slug: slug },
    });
    if (isFirst) void processPendingRuns(key);
    return run;
  }

  /** Processes the pending runs of a trigger, oldest first. After an error, such as a full disk, it tries again. */
  async function processPendingRuns(key: string): Promise<void> {
    try {
      for (let run = queueOf(key)[0]; run; run = queueOf(key)[0]) {
        const ended = executeRun(key, run);
        // In a pinned thread, the next run must wait for the current turn anyway. If it stays in the queue, it is still
        // dropped when the trigger is paused, deleted or transferred meanwhile.
        const isPinned = triggers.get(key)?.pinnedSessionId === run.sessionId;
        if (run.source === "webhook" && !isPinned && (await beginsToAsk(run, ended))) {
          overtaken.add(run.messageId);
          void finishOvertakenRun(run, ended);
          continue;
        }
        await ended;
        if (isStopped) return;
        runs.remove(run.messageId);
      }
    } catch (error) {
      console.error(`[platform] The runs of ${key} are tried again in a minute:`, error);
      setTimeout(() => isStopped || void processPendingRuns(key), RETRY_MS).unref();
    }
  }

  /** Resolves to true once the run's bot waits for the user, or to false if the run ends first. */
  async function beginsToAsk({ sessionId }: PendingRun, ended: Promise<void>): Promise<boolean> {
    let check: NodeJS.Timeout | undefined;
    const asks = new Promise<true>((resolve) => {
      check = setInterval(() => unattended.isAsking(sessionId) && resolve(true), ASKING_CHECK_MS).unref();
    });
    try {
      return await Promise.race([asks, ended.then(() => false)]);
    } finally {
      clearInterval(check);
    }
  }

  async function finishOvertakenRun({ messageId }: PendingRun, ended: Promise<void>): Promise<void> {
    try {
      await ended;
      if (isStopped) return;
      runs.remove(messageId);
      overtaken.delete(messageId);
    } catch (error) {
      console.error(`[platform] The end of run ${messageId} is recorded at the next start:`, error);
    }
  }

  async function executeRun(key: string, pending: PendingRun): Promise<void> {
    const trigger = triggers.get(key);
    if (!trigger) return;
    const { lastAnswer, remembersLastRun } = trigger;
    const { source, prompt, sessionId, messageId, startedAt } = pending;
    // Pausing drops the queued runs, except those that a user has requested. After a restart, a run in progress
    // continues even if its trigger is paused.
    if (!trigger.isEnabled && source !== "manual" && !startedAt) return;
    // Skip the run if the trigger was transferred while it was queued: its prompt must not run in the former owner's
    // thread.
    if ((findThread(sessionId)?.ownerId ?? trigger.ownerId) !== trigger.ownerId) return;
    const run = { startedAt: startedAt ?? new Date().toISOString(), sessionId, messageId };
    runs.put(messageId, { ...pending, ...run });
    changeTrigger(key, { lastRun: { ...run, status: "running", error: null } });

    const previous = remembersLastRun ? lastAnswer : "";
    const note = previous ? previousRunNote(previous) : undefined;
    const text = prompt ?? (trigger.prompt.trim() || trigger.name);
    const outcome = await unattended.run({ sessionId, messageId, prompt: text, note });
    // Leave the run pending while the platform shuts down, which interrupts every turn. It is resumed at the next
    // start.
    if (isStopped) return;
    const error = outcome.status === "completed" ? null : outcome.error;
    if (triggers.get(key)?.ownerId !== trigger.ownerId) return; // The new owner must not see the result.
    changeTrigger(key, {
      // Keep the status of a later run that has begun while this one waited for the user.
      ...(triggers.get(key)?.lastRun?.messageId === messageId && {
        lastRun: { ...run, status: outcome.status, error },
      }),
      // A run that fails or is stopped reports nothing, so the next one is compared with the run before it.
      ...(outcome.status === "completed" && {
        lastAnswer: withoutPreviousRun(outcome.answer, previous).slice(0, ANSWER_LENGTH_MAX),
      }),
    });
  }

  /** Returns the pinned thread of a trigger. Unpins a thread that was deleted, so that clients do not link to it. */
  function pinnedThreadOf(trigger: Trigger): string | undefined {
    const { pinnedSessionId, projectId } = trigger;
    if (!pinnedSessionId) return undefined;
    if (findThread(pinnedSessionId)?.projectId === projectId) return pinnedSessionId;
    changeTrigger(keyOf(trigger), { pinnedSessionId: null });
    return undefined;
  }

  function pendingOf(key: string): PendingRun[] {
    return runs.values().filter((run) => keyOf(run) === key);
  }

  /** Returns the pending runs that are executed one after another. The first one is in progress. */
  function queueOf(key: string): PendingRun[] {
    return pendingOf(key).filter(({ messageId }) => !overtaken.has(messageId));
  }

  function changeTrigger(key: string, changes: Partial<Trigger>): void {
    const trigger = triggers.get(key);
    if (trigger) triggers.put(key, { ...trigger, ...changes });
  }
}
