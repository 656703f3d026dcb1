import { phoneNav } from "@/lib/phone/phone-nav";
import { canCollectResults } from "@/lib/schedules/results-thread";
import type { AppStore } from "./app-store";

/**
 * Opens a bot's chat for a text that the user writes without seeing the bot's current thread, and returns the id of the
 * thread for it. If other people can read the current thread, or ask the bot about it, that is the newest of the user's
 * own threads instead, or else a new one, whose id is empty until it is created.
 */
export function openOwnThread({ state, dispatch, selectThread }: AppStore, botId: string): string {
  const { threadId = "", tasks = [] } = state().bots.find(({ id }) => id === botId) ?? {};
  const current = tasks.find((task) => task.threadId === threadId);
  const isPrivate = !current?.isForRoom && current?.ownership !== "shared";
  const own = isPrivate ? threadId : tasks.find((task) => canCollectResults(task) && !task.archivedAt)?.threadId;
  if (own === undefined) {
    dispatch({ type: "newTask", botId });
    phoneNav.openChat();
    return "";
  }
  selectThread({ botId, threadId: own });
  return own;
}
