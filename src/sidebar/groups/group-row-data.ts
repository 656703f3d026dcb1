import { lastVisibleMessage } from "@/lib/conversation/last-visible-message";
import { groupPreviewLine } from "@/lib/conversation/preview-line";
import type { Group } from "@/lib/records/group";
import { groupIsWaiting } from "@/lib/threads/thread-entries";
import type { AppState } from "@/store";
import { avatarBotOf } from "@/ui/bot-face";
import type { ListedThread } from "../threads/listed-thread";

/** Selects everything that a group chat's row displays. */
export function groupRowData({ groups, bots, activeView, selectedId, revealThread }: AppState, groupId: string) {
  const group = groups.find(({ id }) => id === groupId);
  if (!group) return undefined;
  const members = group.memberIds.flatMap((memberId) => bots.find(({ id }) => id === memberId) ?? []);
  const isSelected = activeView === "chat" && selectedId === groupId;
  return {
    id: group.id,
    name: group.name,
    isBotChat: group.dm === true,
    isUnread: group.unread,
    isWorking: group.working || group.busyBotId !== null,
    isWaiting: groupIsWaiting(group),
    isSelected,
    members: members.map(avatarBotOf),
    preview: groupPreviewLine(group, bots),
    lastMessageAt: isSelected ? lastVisibleMessage(group.messages ?? [])?.at : undefined,
    threadId: group.threadId,
    threads: threadsOf(group),
    revealed: revealThread?.threadId === group.threadId ? revealThread.nonce : undefined,
  };
}

export type GroupRowData = NonNullable<ReturnType<typeof groupRowData>>;

/** A group's threads. Only the current one is known to be unread or busy. */
function threadsOf(group: Group): readonly ListedThread[] {
  const { threadId, tasks, name, unread, working, busyBotId } = group;
  const listed: readonly Pick<Group["tasks"][number], "threadId" | "title" | "waitingBotId">[] =
    tasks.length > 0 ? tasks : [{ threadId, title: name }];
  const current = { unread, busy: working || busyBotId !== null };
  return listed.map((thread) => ({
    threadId: thread.threadId,
    title: thread.title,
    ...(thread.threadId === threadId && current),
    ...(thread.waitingBotId && { activity: "waiting-on-you" as const }),
  }));
}
