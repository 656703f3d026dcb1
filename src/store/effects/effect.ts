import type { ActionOf, ActionType, AppAction } from "../actions";
import type { AppState } from "../app-state";
import type { BotSettingsWriter } from "../settings/bot-settings-writer";
import type { ThreadSettingsQueue } from "../settings/thread-settings-queue";
import type { NewThreads } from "./new-threads";
import type { RequestOrder } from "./request-order";

/** What an effect works with. */
export interface StoreAccess extends RequestOrder, NewThreads {
  /** Now, with everything that has happened since the action. */
  state(): AppState;
  /** Changes the state alone. */
  apply(action: AppAction): void;
  /** Changes the state and does what belongs to it, as for an action of the person. */
  dispatch(action: AppAction): void;
  /** Shows for a while why something failed. */
  showError(reason: string): void;
  readonly botSettings: BotSettingsWriter;
  readonly threadSettings: ThreadSettingsQueue;
}

/**
 * What an action asks of the backend, after it has changed the state. `before` is the state that the person acted on.
 * A failure is shown, and told to the action's `onError`.
 */
export type Effect<Type extends ActionType> = (
  action: ActionOf<Type>,
  store: StoreAccess,
  before: AppState,
) => Promise<void> | void;

/** One file a subject, as for the changes. */
export type Effects = { readonly [Type in ActionType]?: Effect<Type> };
