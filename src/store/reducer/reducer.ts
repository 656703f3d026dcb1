import type { ActionOf, ActionType, AppAction } from "../actions";
import { type AppState, selectedBot } from "../app-state";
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
  if (!opensConversation(action, state, changed)) return changed;
  return { ...changed, conversationOpenings: state.conversationOpenings + 1 };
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

function applyAction<Type extends ActionType>(state: AppState, action: ActionOf<Type>): AppState {
  const changes: Changes = ALL_CHANGES;
  return changes[action.type]?.(state, action) ?? state;
}
