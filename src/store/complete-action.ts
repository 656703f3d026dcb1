import type { AppAction } from "./actions";
import type { AppState } from "./app-state";

/** Fills in what a person's action leaves open: the thread is the bot's current one, and a message gets its own id. */
export function completeAction(action: AppAction, { bots }: AppState): AppAction {
  switch (action.type) {
    case "send":
      return { ...action, threadId: threadOf(action), sendId: action.sendId ?? crypto.randomUUID() };
    case "sendGroup":
      return { ...action, sendId: action.sendId ?? crypto.randomUUID() };
    case "interrupt":
    case "editMessage":
    case "switchBranch":
    case "answerCard":
    case "dismissCard":
    case "cancelQueued":
    case "steerQueued":
      return { ...action, threadId: threadOf(action) };
    default:
      return action;
  }

  function threadOf({ botId, threadId }: { readonly botId: string; readonly threadId?: string }): string | undefined {
    return threadId || bots.find(({ id }) => id === botId)?.threadId;
  }
}
