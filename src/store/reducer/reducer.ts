import type { ActionOf, ActionType, AppAction } from "../actions";
import type { AppState } from "../app-state";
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
  return change(state, action);
}

function change<Type extends ActionType>(state: AppState, action: ActionOf<Type>): AppState {
  const changes: Changes = ALL_CHANGES;
  return changes[action.type]?.(state, action) ?? state;
}
