import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { activeBranch } from "@/lib/threads/active-branch";
import { type AppAction, type AppState, rememberOpenView } from "@/store";

/** Identifies a message, as in a search hit or a notification. */
export interface MessageLocation {
  readonly botId?: string;
  readonly groupId?: string;
  readonly threadId: string;
  /** Empty to open the thread as the user left it. */
  readonly messageId: string;
  /** The words to scroll to in the message. */
  readonly text?: string;
}

interface ThreadResponse {
  readonly bot?: Bot;
  readonly group?: Group;
}

const THREAD_UNAVAILABLE = "That conversation is no longer available.";

interface Store {
  state(): AppState;
  dispatch(action: AppAction): void;
}

/**
 * Opens a message's thread and scrolls to the message, switching branches if needed, unless the user goes elsewhere
 * meanwhile. Rejects with an error to show to the user.
 */
export async function openThreadAtMessage({ state, dispatch }: Store, place: MessageLocation): Promise<void> {
  const { botId, groupId, threadId, messageId, text } = place;
  const owner = botId ? state().bots.find(({ id }) => id === botId) : state().groups.find(({ id }) => id === groupId);
  if (!owner) throw new Error(THREAD_UNAVAILABLE);
  const isOpen = owner.threadId === threadId;
  dispatch({ type: "select", id: owner.id, ...(botId && !isOpen && { openingThreadId: threadId }) });
  const isStillHere = rememberOpenView({ state });
  if (!isOpen) {
    const path = `/api/${botId ? "bots" : "groups"}/${encodeURIComponent(owner.id)}/tasks/${encodeURIComponent(threadId)}`;
    try {
      const { bot, group } = await fetchLocalApi<ThreadResponse>(path, { method: "POST", json: {} });
      if (!isStillHere()) return;
      if (bot) dispatch({ type: "taskSwitched", bot });
      if (group) dispatch({ type: "groupPatched", group });
    } catch (error) {
      rethrowNotFound(error);
    } finally {
      const isOpening = state().bots.some((bot) => bot.id === botId && bot.openingThreadId === threadId);
      if (botId && isOpening) dispatch({ type: "switchTaskSettled", botId });
    }
  }
  const bot = state().bots.find(({ id }) => id === botId);
  if (isOpen && bot?.tasks.some((task) => task.threadId === threadId && task.unread)) {
    dispatch({ type: "updateTask", botId: bot.id, threadId, patch: { unread: false } });
  }
  const isShown = bot === undefined || activeBranch(bot).some(({ id }) => id === messageId);
  const isElsewhere = !isShown && bot.messages.some(({ id }) => id === messageId);
  if (isElsewhere) dispatch({ type: "switchBranch", botId: bot.id, threadId, messageId });
  if (messageId) dispatch({ type: "focusMessage", threadId, messageId, text });
}

function rethrowNotFound(error: unknown): never {
  throw error instanceof ApiError && error.status === 404 ? new Error(THREAD_UNAVAILABLE) : error;
}
