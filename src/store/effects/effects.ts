import type { ActionOf, ActionType } from "../actions";
import type { AppState } from "../app-state";
import type { ChangingType } from "../reducer/reducer";
import { botEffects } from "./bots";
import type { Effect, Effects, StoreAccess } from "./effect";
import { groupEffects } from "./groups";
import { messageEffects } from "./messages";
import { noticeEffects } from "./notices";
import { routineEffects } from "./routines";
import { threadEffects } from "./threads";

/** Requires an effect for every action that has no reducer case. */
type AllEffects = Effects & { readonly [Type in Exclude<ActionType, ChangingType>]: Effect<Type> };

const ALL_EFFECTS: AllEffects = {
  ...botEffects,
  ...threadEffects,
  ...messageEffects,
  ...groupEffects,
  ...routineEffects,
  ...noticeEffects,
};

/** Runs the action's effect, if it has one. */
export async function runEffect<Type extends ActionType>(
  action: ActionOf<Type>,
  store: StoreAccess,
  before: AppState,
): Promise<void> {
  const effects: Effects = ALL_EFFECTS;
  await effects[action.type]?.(action, store, before);
}
