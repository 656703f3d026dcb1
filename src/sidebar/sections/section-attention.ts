import { botPresence, botThreadEntries, groupIsWaiting } from "@/lib/threads/thread-entries";
import { threadTitle } from "@/lib/threads/thread-title";
import type { AppState } from "@/store";
import type { SidebarSection } from "./sidebar-contents";

/** The status counts shown on a collapsed section's header. */
export interface SectionAttention {
  readonly waiting: number;
  readonly unread: number;
  readonly working: number;
  readonly failed: number;
  /** Labels of the threads with queued messages, such as "Scout: Hinges". */
  readonly queued: readonly string[];
}

/**
 * Counts a section's bots and group chats by status. A bot's status covers all its threads, not only the current one.
 */
export function sectionAttention(
  { bots, groups, pendingQueued }: Pick<AppState, "bots" | "groups" | "pendingQueued">,
  { chiefIds, botIds, groupIds }: SidebarSection,
): SectionAttention {
  const memberIds = new Set([...chiefIds, ...botIds]);
  const members = bots.filter(({ id }) => memberIds.has(id));
  const rooms = groups.filter(({ id }) => groupIds.includes(id));
  const presences = members.map((bot) => botPresence(bot, pendingQueued));
  const count = (wanted: string) => presences.filter((presence) => presence === wanted).length;
  return {
    waiting: count("waiting") + rooms.filter(groupIsWaiting).length,
    unread: [...members, ...rooms].filter(({ unread }) => unread).length,
    working: count("working") + rooms.filter((room) => room.busyBotId !== null && !groupIsWaiting(room)).length,
    failed: count("failed"),
    queued: members.flatMap((bot) =>
      botThreadEntries(bot, pendingQueued)
        .filter(({ queued }) => queued)
        .map((thread) => `${bot.name}: ${threadTitle(thread)}`),
    ),
  };
}

/** The counts as text for screen readers. */
export function attentionSummary({ waiting, unread, working, failed }: SectionAttention): string {
  const parts = [
    [waiting, "waiting for you"],
    [unread, "unread"],
    [working, "working"],
    [failed, "failed"],
  ] as const;
  return parts
    .filter(([count]) => count > 0)
    .map(([count, words]) => `${count} ${words}`)
    .join(", ");
}
