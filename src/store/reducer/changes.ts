import type { Bot } from "@/lib/records/bot";
import type { ActionOf, ActionType } from "../actions";
import type { AppState, ById, MascotMotion, StoredBot } from "../app-state";

/** Reducer cases by action type. Each file in this folder covers one subject; `appReducer` combines them. */
export type Changes = {
  readonly [Type in ActionType]?: (state: AppState, action: ActionOf<Type>) => AppState;
};

/** Applies `change` to one bot. Returns the same state if the bot is unknown or unchanged. */
export function updateBotInState(state: AppState, botId: string, change: (bot: StoredBot) => StoredBot): AppState {
  const bots = changeItem(state.bots, ({ id }) => id === botId, change);
  return bots === state.bots ? state : { ...state, bots };
}

/** Applies `change` to the first match. Returns the same array if nothing changes. */
export function changeItem<Item>(
  items: readonly Item[],
  matches: (item: Item) => boolean,
  change: (item: Item) => Item,
): readonly Item[] {
  const index = items.findIndex(matches);
  const item = items[index];
  if (item === undefined) return items;
  const changed = change(item);
  return changed === item ? items : items.with(index, changed);
}

/** Replaces the item with the same id, or prepends the record. */
export function putRecord<Item extends { readonly id: string }>(items: readonly Item[], record: Item): readonly Item[] {
  const index = items.findIndex(({ id }) => id === record.id);
  return index < 0 ? [record, ...items] : items.with(index, record);
}

export function withoutKey<Value>(values: ById<Value>, key: string): ById<Value> {
  if (!Object.hasOwn(values, key)) return values;
  const { [key]: _, ...others } = values;
  return others;
}

/** Marks a thread or group chat as deleted by the user in this window. */
export function withDeletedHere(state: AppState, id: string): AppState {
  return { ...state, deletedHere: { ...state.deletedHere, [id]: true } };
}

/**
 * The id of the bot to show if the selected conversation is gone. Returns that of an archived bot only if there is no
 * other.
 */
export function fallbackBotId(bots: readonly Bot[]): string {
  return (bots.find(({ hidden }) => !hidden) ?? bots[0])?.id ?? "";
}

/** Animations that routinely follow a failure within moments and must not replace the failure animation. */
const FOLLOWING_MOTIONS: ReadonlySet<MascotMotion> = new Set(["blink", "working", "success", "celebrate"]);

export function withMascotMotion(state: AppState, botId: string, kind: MascotMotion): AppState {
  const shown = state.mascotMotion;
  if (shown?.kind === "failure" && shown.botId === botId && FOLLOWING_MOTIONS.has(kind)) return state;
  return { ...state, mascotMotion: { botId, kind, nonce: (state.mascotMotion?.nonce ?? 0) + 1 } };
}

/** Invalidates pages of older messages that are still loading, because the thread's messages were replaced. */
export function bumpTranscriptGeneration(state: AppState, threadId: string): AppState {
  if (!threadId) return state;
  const generation = (state.transcriptGeneration[threadId] ?? 0) + 1;
  return { ...state, transcriptGeneration: { ...state.transcriptGeneration, [threadId]: generation } };
}
