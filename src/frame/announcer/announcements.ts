import { pendingApprovals } from "@/lib/approvals/approval-request";
import { approvalQuestion } from "@/lib/approvals/approval-texts";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";

/** What a bot was doing when it was last looked at. */
interface Seen {
  /** The thread whose messages were known. */
  readonly threadId: string;
  readonly busy: readonly string[];
  readonly waiting: readonly string[];
  /** The requests that were open in it. */
  readonly asked: readonly string[];
}

/** By bot id. */
export type SeenBots = ReadonlyMap<string, Seen>;

export interface Announcements {
  readonly lines: readonly string[];
  readonly seen: SeenBots;
}

/**
 * What has happened to the bots since they were last looked at, in a sentence for each. Every thread of a bot counts by
 * itself, so that opening another one is no news.
 */
export function announcementsOf(bots: readonly Bot[], before: SeenBots): Announcements {
  const visible = bots.filter(({ hidden }) => !hidden);
  const seen = new Map(visible.map((bot) => [bot.id, look(bot)]));
  const lines = visible.flatMap((bot) => {
    const [earlier, now] = [before.get(bot.id), seen.get(bot.id)];
    return (earlier && now && newsOf(bot, earlier, now)) ?? [];
  });
  return { lines, seen };
}

function look({ threadId, tasks, messages }: Bot): Seen {
  const threads = (isMeant: (task: Task) => boolean) => tasks.filter(isMeant).map((task) => task.threadId);
  return {
    threadId,
    busy: threads(({ busy }) => busy),
    waiting: threads(({ activity }) => activity === "waiting-on-you"),
    asked: pendingApprovals(messages).map(({ id }) => id),
  };
}

function newsOf(bot: Bot, before: Seen, now: Seen): string | undefined {
  const { name } = bot;
  const newlyWaiting = now.waiting.filter((id) => !before.waiting.includes(id));
  const wasKnown = before.threadId === now.threadId || newlyWaiting.includes(now.threadId);
  if (wasKnown && now.asked.some((id) => !before.asked.includes(id))) {
    const newest = pendingApprovals(bot.messages).at(-1);
    const ask = (newest && approvalQuestion(newest.card)) ?? translate("announcer.mayItGoAhead");
    return translate("announcer.asks", { name, ask });
  }
  if (newlyWaiting.length > 0) return translate("announcer.waiting", { name });
  const hasEnded = before.busy.some((id) => !now.busy.includes(id) && !now.waiting.includes(id));
  return hasEnded ? translate("announcer.replied", { name }) : undefined;
}
