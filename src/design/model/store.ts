import { Observable } from "@/lib/observable/observable";
import { isShallowEqual } from "@/lib/records/structural-sharing";

/** A value outside React to which components can subscribe. */
export interface Store<State> {
  get(): State;
  subscribe(listener: () => void): () => void;
}

export interface WritableStore<State> extends Store<State> {
  /** Merges fields into the state. Listeners are called only if a field changed. */
  set(fields: Partial<State>): void;
}

export function createStore<State extends object>(initial: State): WritableStore<State> {
  const state = new Observable(initial);
  const { get, subscribe } = state;
  return {
    get,
    subscribe,
    set(fields) {
      if (!isShallowEqual(get(), { ...get(), ...fields })) state.change(fields);
    },
  };
}

export function subscribeToAll(stores: readonly Store<unknown>[], listener: () => void): () => void {
  const stops = stores.map((store) => store.subscribe(listener));
  return () => {
    for (const stop of stops) stop();
  };
}
