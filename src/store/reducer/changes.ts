import type { ActionOf, ActionType } from "../actions";
import type { AppState, ById, MascotMotion, StoredBot } from "../app-state";

/** How each action changes the state. One file a subject; `appReducer` puts them together. */
export type Changes = {
  readonly [Type in ActionType]?: (state: AppState, action: ActionOf<Type>) => AppState;
};

/** The state with another version of a bot, or the same state when there is none. */
export function changeBot(state: AppState, botId: string, change: (bot: StoredBot) => StoredBot): AppState {
  const bots = changeItem(state.bots, ({ id }) => id === botId, change);
  return bots === state.bots ? state : { ...state, bots };
}

/** The list with another version of its first match. When nothing changes, it is the same list. */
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

/** The list with the record in the place of its older version, or at the front. */
export function putRecord<Item extends { readonly id: string }>(items: readonly Item[], record: Item): readonly Item[] {
  const index = items.findIndex(({ id }) => id === record.id);
  return index < 0 ? [record, ...items] : items.with(index, record);
}

export function withoutKey<Value>(values: ById<Value>, key: string): ById<Value> {
  if (!Object.hasOwn(values, key)) return values;
  const { [key]: _, ...others } = values;
  return others;
}

/** What follows by itself within moments of a failure; it would hide it. */
const FOLLOWING_MOTIONS: ReadonlySet<MascotMotion> = new Set(["blink", "working", "success", "celebrate"]);

export function withMotion(state: AppState, botId: string, kind: MascotMotion): AppState {
  const shown = state.mascotMotion;
  if (shown?.kind === "failure" && shown.botId === botId && FOLLOWING_MOTIONS.has(kind)) return state;
  return { ...state, mascotMotion: { botId, kind, nonce: (state.mascotMotion?.nonce ?? 0) + 1 } };
}

/** Older pages that are still on their way belong to the messages that were there before. */
export function withNewTranscript(state: AppState, threadId: string): AppState {
  if (!threadId) return state;
  const generation = (state.transcriptGeneration[threadId] ?? 0) + 1;
  return { ...state, transcriptGeneration: { ...state.transcriptGeneration, [threadId]: generation } };
}
