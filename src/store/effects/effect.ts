import type { ActionOf, ActionType, AppAction } from "../actions";
import type { AppState } from "../app-state";
import type { BotSettingsWriter } from "../settings/bot-settings-writer";
import type { ThreadSettingsQueue } from "../settings/thread-settings-queue";
import type { NewThreads } from "./new-threads";
import type { RequestOrder } from "./request-order";

/** The part of the store that effects can use. */
export interface StoreAccess extends RequestOrder, NewThreads {
  /** The latest state, including changes made since the action was dispatched. */
  state(): AppState;
  /** Runs the reducer, but not the action's effect. */
  applyAction(action: AppAction): void;
  /** Runs the reducer and the action's effect, as for a user action. */
  dispatch(action: AppAction): void;
  /** Shows an error message for a few seconds. */
  showError(reason: string): void;
  readonly botSettings: BotSettingsWriter;
  readonly threadSettings: ThreadSettingsQueue;
}

/**
 * An action's side effect, usually a backend request, run after the reducer. `before` is the state before the action.
 * If the effect throws, the error is shown and then passed to the action's `onError`.
 */
export type Effect<Type extends ActionType> = (
  action: ActionOf<Type>,
  store: StoreAccess,
  before: AppState,
) => Promise<void> | void;

/** Effects by action type. Each file in this folder covers one subject. */
export type Effects = { readonly [Type in ActionType]?: Effect<Type> };
