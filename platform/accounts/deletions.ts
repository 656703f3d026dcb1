import { Hono } from "hono";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import type { SignedIn } from "./signed-in";

const GRACE_PERIOD_MS = 14 * 24 * 60 * 60 * 1000;

const deletionSchema = z.object({ userId: z.string(), scheduledFor: z.string() });

/**
 * Requests by users to delete themselves and the account that they own. A request can be withdrawn during the grace
 * period.
 */
export interface Deletions {
  /** Returns the ISO time of the deletion; undefined if none is pending. */
  scheduledFor(userId: string): string | undefined;
  /** Schedules the deletion. A repeated request does not change the date. */
  request(userId: string): void;
  cancel(userId: string): void;
  /** Erases the users whose grace period is over. If one fails, the next call retries it. */
  eraseDueUsers(): Promise<void>;
}

export function openDeletions(records: OpenCollection, erase: (userId: string) => Promise<void>): Deletions {
  const deletions = records("account-deletions", deletionSchema);
  return {
    scheduledFor: (userId) => deletions.get(userId)?.scheduledFor,
    request(userId) {
      if (deletions.get(userId)) return;
      deletions.put(userId, { userId, scheduledFor: new Date(Date.now() + GRACE_PERIOD_MS).toISOString() });
    },
    cancel: (userId) => void deletions.remove(userId),
    async eraseDueUsers() {
      for (const { userId } of deletions
        .values()
        .filter(({ scheduledFor }) => Date.parse(scheduledFor) <= Date.now())) {
        try {
          await erase(userId);
          deletions.remove(userId);
        } catch (error) {
          console.error(`[platform] user ${userId} could not be deleted:`, error);
        }
      }
    },
  };
}

export function deletionRoutes(deletions: Deletions): Hono<SignedIn> {
  const describeDeletion = (userId: string) => {
    const date = deletions.scheduledFor(userId) ?? null;
    return { has_pending_deletion: date !== null, deletion_scheduled_for: date, can_cancel: date !== null };
  };
  return new Hono<SignedIn>()
    .get("/account/deletion-status", (context) => context.json(describeDeletion(context.var.user.userId)))
    .post("/account/request-deletion", (context) => {
      deletions.request(context.var.user.userId);
      return context.json(describeDeletion(context.var.user.userId));
    })
    .post("/account/cancel-deletion", (context) => {
      deletions.cancel(context.var.user.userId);
      return context.json(describeDeletion(context.var.user.userId));
    });
}
