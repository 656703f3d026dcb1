import { randomBytes } from "node:crypto";
import { reasonOf } from "@shared/errors/reason";
import { parseCronSchedule, validateCronSchedule } from "@shared/schedules/cron";
import { HTTPException } from "hono/http-exception";
import type { Projects } from "../projects/service";
import type { Collection } from "../records/collection";
import type { Encryption } from "../records/encryption";
import { keyOf, type Trigger } from "./trigger-records";
import type { TriggerRuns } from "./trigger-runs";

const TRIGGERS_MAX = 1000;
const KEY_BYTES = 24;

type NewTrigger = Pick<Trigger, "projectId" | "slug" | "ownerId" | "name" | "type" | "agentName"> &
  Partial<
    Pick<
      Trigger,
      "createdBy" | "isEnabled" | "prompt" | "pinnedSessionId" | "cron" | "runAt" | "timeZone" | "remembersLastRun"
    >
  >;

export type TriggerChanges = Partial<Omit<NewTrigger, "projectId" | "slug" | "ownerId" | "type" | "agentName">>;

/** The triggers of all bots. Methods throw an `HTTPException` with a message for the user if a value is invalid. */
export interface Triggers {
  ofProject(projectId: string): Trigger[];
  find(projectId: string, slug: string): Trigger | undefined;
  findWebhook(key: string): Trigger | undefined;
  /** Returns the webhooks of all people in an account. */
  webhooksOfAccount(accountOwnerId: string): Trigger[];
  webhookKeyOf(trigger: Trigger): string | undefined;
  add(wanted: NewTrigger): Trigger;
  /**
   * Changes a trigger. A routine runs on behalf of its owner, so a user who changes what it does becomes its owner.
   * Renaming, rescheduling, pausing and resuming do not change the owner. A webhook is transferred only if its owner
   * has left the account, and then gets a new address.
   */
  change(trigger: Trigger, changes: TriggerChanges, userId: string): Trigger;
  /** Gives a webhook a new address. The old one stops working. */
  renewAddress(trigger: Trigger): void;
  remove(trigger: Trigger): void;
}

export function openTriggers(
  triggers: Collection<Trigger>,
  runs: TriggerRuns,
  projects: Pick<Projects, "findThread" | "isBotAccessibleTo" | "ownerIdOf">,
  { encrypt, decrypt }: Encryption,
): Triggers {
  const byProject = new Map<string, Set<string>>();
  const byWebhookKey = new Map<string, string>();
  for (const trigger of triggers.values()) addToIndexes(trigger);

  return {
    ofProject,
    find: (projectId, slug) => triggers.get(keyOf({ projectId, slug })),
    findWebhook: (key) => triggers.get(byWebhookKey.get(key) ?? ""),
    webhooksOfAccount: (accountOwnerId) =>
      [...byWebhookKey.values()]
        .flatMap((key) => triggers.get(key) ?? [])
        .filter(({ projectId }) => projects.ownerIdOf(projectId) === accountOwnerId)
        .filter(({ projectId, ownerId }) => projects.isBotAccessibleTo(projectId, ownerId)),
    webhookKeyOf,
    add(wanted) {
      if (triggers.get(keyOf(wanted))) throw httpError(409, `There is already a trigger "${wanted.slug}"`);
      if (ofProject(wanted.projectId).length >= TRIGGERS_MAX) {
        throw httpError(400, `A bot can have at most ${TRIGGERS_MAX} routines and webhooks. Delete one first.`);
      }
      const trigger: Trigger = {
        createdBy: "user",
        isEnabled: true,
        prompt: "",
        pinnedSessionId: null,
        cron: null,
        runAt: null,
        timeZone: "UTC",
        remembersLastRun: false,
        ...wanted,
        isFinished: false,
        nextRunAt: null,
        encryptedKey: wanted.type === "webhook" ? newKey() : null,
        lastRun: null,
        lastAnswer: "",
      };
      addToIndexes(save(trigger));
      return trigger;
    },
    change(trigger, changes, userId) {
      const isWebhook = trigger.type === "webhook";
      const hasOwner = projects.isBotAccessibleTo(trigger.projectId, trigger.ownerId);
      const staysOwners = !isWebhook && hasOwner && !changesTask(trigger, changes);
      if (trigger.ownerId === userId || staysOwners) return save({ ...trigger, ...changes }, trigger);
      if (isWebhook && hasOwner) {
        throw httpError(403, "Only the person who made this webhook can change it. Create one of your own.");
      }
      const taken = { ...trigger, ownerId: userId, createdBy: "user", lastRun: null, lastAnswer: "" } as const;
      const changed = save({ ...taken, pinnedSessionId: null, ...changes }, trigger);
      if (isWebhook) renewAddress(changed);
      return changed;
    },
    renewAddress,
    remove(trigger) {
      const key = keyOf(trigger);
      runs.forget(trigger);
      triggers.remove(key);
      byProject.get(trigger.projectId)?.delete(key);
      byWebhookKey.delete(webhookKeyOf(trigger) ?? "");
    },
  };

  function save(wanted: Trigger, before?: Trigger): Trigger {
    checkSchedule(wanted, before);
    const { pinnedSessionId, projectId, ownerId } = wanted;
    if (pinnedSessionId && (pinnedSessionId !== before?.pinnedSessionId || ownerId !== before.ownerId)) {
      const thread = projects.findThread(pinnedSessionId);
      if (thread?.projectId !== projectId || thread.ownerId !== ownerId) {
        throw httpError(400, "The thread for the results does not exist. Choose another one.");
      }
    }
    return runs.save({ ...wanted, isFinished: isFinished(wanted, before) });
  }

  function newKey(): string {
    return encrypt(randomBytes(KEY_BYTES).toString("base64url"));
  }

  function renewAddress(trigger: Trigger): void {
    byWebhookKey.delete(webhookKeyOf(trigger) ?? "");
    addToIndexes(runs.save({ ...trigger, encryptedKey: newKey() }));
  }

  function ofProject(projectId: string): Trigger[] {
    return [...(byProject.get(projectId) ?? [])].flatMap((key) => triggers.get(key) ?? []);
  }

  function webhookKeyOf({ encryptedKey }: Trigger): string | undefined {
    return encryptedKey ? decrypt(encryptedKey) : undefined;
  }

  function addToIndexes(trigger: Trigger): void {
    const { projectId } = trigger;
    byProject.set(projectId, (byProject.get(projectId) ?? new Set()).add(keyOf(trigger)));
    const key = webhookKeyOf(trigger);
    if (key) byWebhookKey.set(key, keyOf(trigger));
  }
}

/**
 * Whether the changes affect what a routine does or where it reports, and not only its schedule. A routine without a
 * prompt uses its name as the prompt.
 */
function changesTask({ prompt }: Trigger, changes: TriggerChanges): boolean {
  const harmless = ["isEnabled", "cron", "runAt", "timeZone", ...(prompt.trim() ? ["name"] : [])];
  return Object.keys(changes).some((field) => !harmless.includes(field));
}

function checkSchedule({ type, cron, runAt, timeZone }: Trigger, before?: Trigger): void {
  if (type === "webhook") return;
  if (!cron && !runAt) throw httpError(400, "A routine needs a schedule");
  if (runAt && runAt !== before?.runAt && !(Date.parse(runAt) > Date.now())) {
    throw httpError(400, "That time is in the past. Choose a later one.");
  }
  const isUnchanged = cron === before?.cron && timeZone === before?.timeZone;
  if (isUnchanged) return;
  try {
    if (cron && !runAt) validateCronSchedule({ type: "cron", expression: cron, timeZone });
    // The expression is arbitrary: this only validates the time zone.
    else parseCronSchedule({ type: "cron", expression: "0 0 * * *", timeZone });
  } catch (error) {
    throw httpError(400, reasonOf(error));
  }
}

/** Whether a one-time routine is finished. A run that was due while the routine was paused is skipped. */
function isFinished({ runAt, isEnabled, isFinished }: Trigger, before?: Trigger): boolean {
  if (!runAt || runAt !== before?.runAt) return false;
  const continues = isEnabled && !before.isEnabled;
  return isFinished || (continues && Date.parse(runAt) <= Date.now());
}

function httpError(status: 400 | 403 | 409, message: string): HTTPException {
  return new HTTPException(status, { message });
}
