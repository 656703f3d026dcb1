import { phoneNav } from "@/lib/phone/phone-nav";
import { canCollectResults } from "@/lib/schedules/results-thread";
import type { AppStore } from "./app-store";

/**
 * Opens a bot's chat for a text that the user writes without seeing the bot's current thread. Returns the id of the
 * thread for the text: the current thread, unless other people can read it or ask the bot about it. In that case, it is
 * the newest of the user's own threads or, if there is none, a new thread, whose id is empty until it is created.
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
