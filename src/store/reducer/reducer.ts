import type { Group } from "@/lib/records/group";
import type { ActionOf, ActionType, AppAction } from "../actions";
import { type AppState, ownsThread, type StoredBot, selectedBot } from "../app-state";
import { botChanges } from "./bots";
import type { Changes } from "./changes";
import { computerChanges } from "./computers";
import { groupChanges } from "./groups";
import { messageChanges } from "./messages";
import { modelVariantChanges } from "./model-variants";
import { noticeChanges } from "./notices";
import { queuedMessageChanges } from "./queued-messages";
import { routineChanges } from "./routines";
import { bufferEvent, isInBackground, isThreadEvent, threadEventChanges } from "./thread-events";
import { threadChanges } from "./threads";
import { viewChanges } from "./views";
import { webhookChanges } from "./webhooks";
import { workspaceChanges } from "./workspace";

const ALL_CHANGES = {
  ...botChanges,
  ...threadChanges,
  ...threadEventChanges,
  ...messageChanges,
  ...queuedMessageChanges,
  ...groupChanges,
  ...routineChanges,
  ...webhookChanges,
  ...workspaceChanges,
  ...modelVariantChanges,
  ...computerChanges,
  ...viewChanges,
  ...noticeChanges,
} satisfies Changes;

/** The action types that have a reducer case. All others only have an effect. */
export type ChangingType = keyof typeof ALL_CHANGES;

/** Returns the state after an action. Unchanged values keep their identity. */
export function appReducer(state: AppState, action: AppAction): AppState {
  if (isThreadEvent(action) && isInBackground(state, action)) return bufferEvent(state, action);
  const changed = applyAction(state, action);
  const isReplacement = !OPENING_ACTIONS.includes(action.type) && showsReplacement(state, changed);
  const next = isReplacement === changed.isReplacement ? changed : { ...changed, isReplacement };
  if (!opensConversation(action, state, changed)) return next;
  return { ...next, conversationOpenings: state.conversationOpenings + 1 };
}

/** The actions with which the user opens a conversation, also the one that is already shown. */
const OPENING_ACTIONS: readonly ActionType[] = ["select", "newTask", "switchTask", "openCloudRoom"];

function opensConversation({ type }: AppAction, before: AppState, after: AppState): boolean {
  if (OPENING_ACTIONS.includes(type)) return true;
  if (after.bots === before.bots) return false;
  const last = selectedBot(before);
  const shown = selectedBot(after);
  // A new thread opens before it has an id. Getting the id later does not count as another opening.
  return last?.id === shown?.id && Boolean(last?.threadId) && last?.threadId !== shown?.threadId;
}

/**
 * Whether the open conversation replaces one that was deleted in another window or on another device. If a new thread
 * could not be created, the former one does not count: it takes over the text that the user is typing.
 */
function showsReplacement(before: AppState, after: AppState): boolean {
  if (after.activeView !== "chat" || after.isChatCovered) return false;
  const last = shownConversation(before);
  const shown = shownConversation(after);
  if (!last || (last.id === shown?.id && last.threadId === shown.threadId)) return before.isReplacement;
  const { deletingBots, deletedHere } = before;
  if (last.id !== shown?.id) {
    const isGone = ![...after.bots, ...after.groups].some(({ id }) => id === last.id);
    // If no bot is selected, the first one in the list is shown. Another bot replaces it when it is added before it.
    const isSelected = after.selectedId !== before.selectedId;
    return (isGone || !isSelected) && !deletingBots[last.id] && !deletedHere[last.id];
  }
  return last.threadId !== "" && !ownsThread(shown, last.threadId) && !deletedHere[last.threadId];
}

function shownConversation(state: AppState): StoredBot | Group | undefined {
  return selectedBot(state) ?? state.groups.find(({ id }) => id === state.selectedId);
}

function applyAction<Type extends ActionType>(state: AppState, action: ActionOf<Type>): AppState {
  const changes: Changes = ALL_CHANGES;
  return changes[action.type]?.(state, action) ?? state;
}
