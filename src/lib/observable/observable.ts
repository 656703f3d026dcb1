import { useSyncExternalStore } from "react";

/** A state record that a service outside React owns. Components subscribe to it with `useObservable`. */
export class Observable<State extends object> {
  readonly #listeners = new Set<() => void>();
  #state: State;

  constructor(state: State) {
    this.#state = state;
  }

  readonly get = (): State => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  get isObserved(): boolean {
    return this.#listeners.size > 0;
  }

  change(changes: Partial<State>): void {
    this.#state = { ...this.#state, ...changes };
    for (const listener of [...this.#listeners]) listener();
  }
}

export function useObservable<State extends object>({ subscribe, get }: Observable<State>): State {
  return useSyncExternalStore(subscribe, get, get);
}
