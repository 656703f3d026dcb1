import type { Group } from "@/lib/records/group";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import {
  bumpTranscriptGeneration,
  type Changes,
  changeItem,
  fallbackBotId,
  putRecord,
  withDeletedHere,
} from "./changes";
import { changeGroupMessages, hasSendId, optimisticUserMessage, withUnsent } from "./transcript";

export const groupChanges = {
  groupPatched(state, { group }) {
    const ready = group.messages && group.threadId ? bumpTranscriptGeneration(state, group.threadId) : state;
    const held = state.groups.find(({ id }) => id === group.id);
    if (!held) return isFullRecord(group) ? { ...ready, groups: [group, ...state.groups] } : ready;
    const isSameThread = group.threadId === undefined || group.threadId === held.threadId;
    const changed = reuseUnchanged(held, {
      ...held,
      ...group,
      // A full record without these fields clears them; a partial update without them leaves them unchanged.
      section: isFullRecord(group) || "section" in group ? group.section : held.section,
      pinnedMessageId: isFullRecord(group) || "pinnedMessageId" in group ? group.pinnedMessageId : held.pinnedMessageId,
      messages:
        group.messages && isSameThread ? withUnsent(group.messages, held.messages) : (group.messages ?? held.messages),
      hasMore: group.messages ? group.hasMore === true : held.hasMore,
    });
    return { ...ready, groups: putRecord(state.groups, changed) };
  },

  deleteGroup: (state, { groupId }) => withDeletedHere(state, groupId),
  deleteGroupTask: (state, { threadId }) => withDeletedHere(state, threadId),

  groupDeleted: (state, { groupId }) => ({
    ...state,
    groups: state.groups.filter(({ id }) => id !== groupId),
    selectedId: state.selectedId === groupId ? fallbackBotId(state.bots) : state.selectedId,
  }),

  patchGroup: (state, { groupId, patch }) => ({
    ...state,
    groups: changeItem(
      state.groups,
      ({ id }) => id === groupId,
      (group) => ({ ...group, ...patch }),
    ),
  }),

  renameGroupTask: (state, { groupId, threadId, title }) => ({
    ...state,
    groups: changeItem(
      state.groups,
      ({ id }) => id === groupId,
      (group) => ({
        ...group,
        tasks: changeItem(
          group.tasks,
          (task) => task.threadId === threadId,
          (task) => ({ ...task, title }),
        ),
      }),
    ),
  }),

  sendGroup: (state, { groupId, threadId, text, sendId = "", replyToId, mode = "chat" }) => ({
    ...state,
    groups: changeItem(
      state.groups,
      (group) => group.id === groupId && (!threadId || threadId === group.threadId),
      (group) =>
        changeGroupMessages(group, (thread) => {
          if (thread.messages.some((message) => hasSendId(message, sendId))) return thread;
          const copy = optimisticUserMessage({ text, sendId, replyToId, parentId: null, channelMode: mode });
          return { ...thread, messages: [...thread.messages, copy] };
        }),
    ),
  }),
} satisfies Changes;

function isFullRecord(group: Partial<Group>): group is Group {
  return group.threadId !== undefined;
}
