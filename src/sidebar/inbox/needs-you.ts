import { type ApprovalMessage, pendingApprovals } from "@/lib/approvals/approval-request";
import type { Bot } from "@/lib/records/bot";
import type { RoutineRun } from "@/lib/records/routine";
import type { AttentionEntry } from "@/lib/threads/thread-entries";
import { isThreadWaiting } from "@/lib/threads/thread-state";

export const NEEDS_YOU_WINDOW_MS = 24 * 60 * 60 * 1000;

/** The items that need the user's attention, across all bots. */
export interface NeedsYou {
  /** Pending approvals in each bot's current thread, which can be decided from the inbox. */
  readonly approvals: readonly { readonly bot: Bot; readonly pending: ApprovalMessage }[];
  readonly failedRuns: readonly RoutineRun[];
  /** Threads that wait for the user, except those with a request in `approvals`. */
  readonly waiting: readonly AttentionEntry[];
}

export function collectNeedsYou(
  bots: readonly Bot[],
  runs: readonly RoutineRun[],
  attention: readonly AttentionEntry[],
  now = Date.now(),
): NeedsYou {
  const approvals = bots
    .filter(({ hidden }) => !hidden)
    .flatMap((bot) => pendingApprovals(bot.messages).map((pending) => ({ bot, pending })))
    .filter(({ pending }) => now - pending.at < NEEDS_YOU_WINDOW_MS);
  const asking = new Set(approvals.map(({ bot }) => bot.threadId));
  return {
    approvals,
    failedRuns: runs.filter(
      ({ status, seenAt, scheduledFor }) =>
        (status === "failed" || status === "missed") && !seenAt && now - scheduledFor < 7 * NEEDS_YOU_WINDOW_MS,
    ),
    waiting: attention.filter(({ task }) => isThreadWaiting(task) && !asking.has(task.threadId)),
  };
}

export function needsYouCount({ approvals, failedRuns, waiting }: NeedsYou): number {
  return approvals.length + failedRuns.length + waiting.length;
}
