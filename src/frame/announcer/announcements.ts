import { pendingApprovals } from "@/lib/approvals/approval-request";
import { approvalQuestion } from "@/lib/approvals/approval-texts";
import { lastTurnMessage, latestTurnReply } from "@/lib/conversation/turn-reply";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";
import { lastTurnFailed } from "@/lib/threads/presence";
import { shownMessages } from "@/lib/threads/shown-messages";
import { isStoppedRow } from "@/lib/turn-errors/error-row";

/** A snapshot of one bot's state, compared with the next one to find what changed. */
interface BotSnapshot {
  /** The bot's current thread, the only one whose messages are loaded. */
  readonly threadId: string;
  readonly busy: readonly string[];
  readonly waiting: readonly string[];
  /** Ids of the pending approval requests in that thread. */
  readonly asked: readonly string[];
}

/** The snapshots of all visible bots, by bot id. */
export type BotSnapshots = ReadonlyMap<string, BotSnapshot>;

export interface Announcements {
  readonly lines: readonly string[];
  readonly snapshots: BotSnapshots;
}

/**
 * Returns one sentence per bot whose state changed since the previous snapshots. States are compared per thread, so
 * that switching to another thread is not announced as a change.
 */
export function announcementsOf(bots: readonly Bot[], before: BotSnapshots): Announcements {
  const visible = bots.filter(({ hidden }) => !hidden);
  const snapshots = new Map(visible.map((bot) => [bot.id, snapshotOf(bot)]));
  const lines = visible.flatMap((bot) => {
    const [earlier, now] = [before.get(bot.id), snapshots.get(bot.id)];
    return (earlier && now && describeChange(bot, earlier, now)) ?? [];
  });
  return { lines, snapshots };
}

function snapshotOf({ threadId, tasks, messages }: Bot): BotSnapshot {
  const threads = (matches: (task: Task) => boolean) => tasks.filter(matches).map((task) => task.threadId);
  return {
    threadId,
    busy: threads(({ busy }) => busy),
    waiting: threads(({ activity }) => activity === "waiting-on-you"),
    asked: pendingApprovals(messages).map(({ id }) => id),
  };
}

function describeChange(bot: Bot, before: BotSnapshot, now: BotSnapshot): string | undefined {
  const { name } = bot;
  const newlyWaiting = now.waiting.filter((id) => !before.waiting.includes(id));
  const wasKnown = before.threadId === now.threadId || newlyWaiting.includes(now.threadId);
  if (wasKnown && now.asked.some((id) => !before.asked.includes(id))) {
    const newest = pendingApprovals(bot.messages).at(-1);
    const ask = (newest && approvalQuestion(newest.card)) ?? translate("announcer.mayItGoAhead");
    return translate("announcer.asks", { name, ask });
  }
  if (newlyWaiting.length > 0) return translate("announcer.waiting", { name });
  const ended = before.busy.filter(
    (id) => bot.tasks.some(({ threadId }) => threadId === id) && !now.busy.includes(id) && !now.waiting.includes(id),
  );
  if (ended.includes(now.threadId)) return describeEnd(bot);
  return ended.length > 0 ? translate("announcer.replied", { name }) : undefined;
}

/** How the turn in the bot's current thread has ended. Undefined if it has no reply, as after a message that failed. */
function describeEnd(bot: Bot): string | undefined {
  const { name } = bot;
  const messages = shownMessages(bot);
  const last = lastTurnMessage(messages);
  if (last && isStoppedRow(last)) return `${name}: ${translate("chatView.stopped")}`;
  if (lastTurnFailed(messages)) return `${name}: ${translate("presence.failed")}`;
  const hasReplied = last?.turnTerminal || latestTurnReply(messages);
  return hasReplied ? translate("announcer.replied", { name }) : undefined;
}
