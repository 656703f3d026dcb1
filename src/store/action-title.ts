import { type MessageKey, translate } from "@/lib/language/translate";
import type { ActionType, AppAction } from "./actions";

/** The labels of the controls that start an action. */
const TITLES: { readonly [Type in ActionType]?: MessageKey } = {
  deleteBot: "common.delete",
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

/** Names the operation above its error, where the error's text alone often does not. */
export function actionTitle({ type }: AppAction): string | undefined {
  const key = TITLES[type];
  return key && translate(key);
}
