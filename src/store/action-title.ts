import { type MessageKey, translate } from "@/lib/language/translate";
import type { ActionType, AppAction } from "./actions";
import { type AppState, ownsThread } from "./app-state";

/** Titles of error notices by action type: the label of the control that starts the action. */
const TITLES: { readonly [Type in ActionType]?: MessageKey } = {
  deleteBot: "sidebar.bot.removeFromOrvane",
  markUnread: "sidebar.bot.markUnread",
  newBot: "sidebar.newBot",
  duplicateBot: "sidebar.bot.duplicate",
  newTask: "task.newShort",
  newGroupTask: "task.newShort",
  deleteTask: "task.deleteAria",
  deleteGroupTask: "task.deleteAria",
  renameGroupTask: "task.renameAria",
  createProject: "folder.create",
  updateProject: "folder.save",
  deleteProject: "folder.deleteConfirm",
  markFolderRead: "folder.markRead",
  createGroup: "sidebar.newChannel.create",
  deleteGroup: "sidebar.room.deleteChannel",
};

/**
 * The title for an action's error notice, because the error's text often does not name the operation. For an action in
 * a conversation, returns the conversation's name, or undefined if that conversation is open.
 */
export function actionTitle(action: AppAction, state: AppState): string | undefined {
  const key = TITLES[action.type];
  if (key) return translate(key);
  const owner = ownerOf(action, state);
  if (!owner || (state.activeView === "chat" && state.selectedId === owner.id)) return undefined;
  return translate("chat.conversationWith", { name: owner.name });
}

function ownerOf(action: AppAction, { bots, groups }: AppState) {
  const owners = [...groups, ...bots];
  if ("groupId" in action && action.groupId) return owners.find(({ id }) => id === action.groupId);
  if ("botId" in action && action.botId) return owners.find(({ id }) => id === action.botId);
  const threadId = "threadId" in action && action.threadId;
  return threadId ? owners.find((owner) => ownsThread(owner, threadId)) : undefined;
}
