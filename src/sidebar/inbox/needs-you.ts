import { type ApprovalMessage, pendingApprovals } from "@/lib/approvals/approval-request";
import type { Bot } from "@/lib/records/bot";
import type { RoutineRun } from "@/lib/records/routine";
import type { AttentionEntry } from "@/lib/threads/thread-entries";
import { isThreadWaiting } from "@/lib/threads/thread-state";

export const NEEDS_YOU_WINDOW_MS = 24 * 60 * 60 * 1000;

/** What waits for the person across all bots. */
export interface NeedsYou {
  /** The requests of each bot's current thread, which can be answered on the spot. */
  readonly approvals: readonly { readonly bot: Bot; readonly pending: ApprovalMessage }[];
  readonly failedRuns: readonly RoutineRun[];
  /** Threads whose bot waits for an answer; a thread with one of the approvals is among them. */
  readonly waiting: readonly AttentionEntry[];
}

export function collectNeedsYou(
  bots: readonly Bot[],
  runs: readonly RoutineRun[],
  attention: readonly AttentionEntry[],
  now = Date.now(),
): NeedsYou {
  return {
    approvals: bots
      .filter(({ hidden }) => !hidden)
      .flatMap((bot) => pendingApprovals(bot.messages).map((pending) => ({ bot, pending })))
      .filter(({ pending }) => now - pending.at < NEEDS_YOU_WINDOW_MS),
    failedRuns: runs.filter(
      ({ status, seenAt, scheduledFor }) =>
        (status === "failed" || status === "missed") && !seenAt && now - scheduledFor < 7 * NEEDS_YOU_WINDOW_MS,
    ),
    waiting: attention.filter(({ task }) => isThreadWaiting(task)),
  };
}

/** A thread that waits because of an approval counts once. */
export function needsYouCount({ approvals, failedRuns, waiting }: NeedsYou): number {
  const asking = new Set(approvals.map(({ bot }) => bot.threadId));
  return approvals.length + failedRuns.length + waiting.filter(({ task }) => !asking.has(task.threadId)).length;
}
