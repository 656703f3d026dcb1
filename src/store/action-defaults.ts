import type { AppAction } from "./actions";
import type { AppState } from "./app-state";

/** Fills in an action's defaults: the bot's current thread, and a new `sendId` for a message. */
export function withActionDefaults(action: AppAction, { bots }: AppState): AppAction {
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
