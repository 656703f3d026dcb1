import { isGroupWaiting } from "@/lib/approvals/approval-request";
import { lastVisibleMessage } from "@/lib/conversation/last-visible-message";
import { groupPreviewLine } from "@/lib/conversation/preview-line";
import type { Group } from "@/lib/records/group";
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
    isWaiting: isGroupWaiting(group),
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

/** A group's threads. Only the current one gets a status, because that is all the group record holds. */
function threadsOf(group: Group): readonly ListedThread[] {
  const { threadId, tasks, name, unread, working, busyBotId } = group;
  const listed = tasks.length > 0 ? tasks : [{ threadId, title: name }];
  const current = {
    unread,
    busy: working || busyBotId !== null,
    ...(isGroupWaiting(group) && { activity: "waiting-on-you" as const }),
  };
  return listed.map((thread) => ({
    threadId: thread.threadId,
    title: thread.title,
    ...(thread.threadId === threadId && current),
  }));
}
