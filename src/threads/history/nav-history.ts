import { Observable, useObservable } from "@/lib/observable/observable";

/** The ids of the opened bots and groups, oldest first. `index` is the current entry, or -1 if there is none. */
export interface NavHistory {
  readonly entries: readonly string[];
  readonly index: number;
}

export type NavDirection = -1 | 1;

const MAX_ENTRIES = 50;

/** In memory only: a reload clears it. */
const history = new Observable<NavHistory>({ entries: [], index: -1 });

export function useNavHistory(): NavHistory {
  return useObservable(history);
}

export function currentNavHistory(): NavHistory {
  return history.get();
}

export function setNavHistory(changed: NavHistory): void {
  if (changed !== currentNavHistory()) history.change(changed);
}

/** Adds an entry and drops the forward history. Pushing the current entry changes nothing. */
export function pushNavEntry(before: NavHistory, id: string): NavHistory {
  const { entries, index } = before;
  if (id === "" || id === entries[index]) return before;
  const kept = [...entries.slice(0, index + 1), id].slice(-MAX_ENTRIES);
  return { entries: kept, index: kept.length - 1 };
}

/** Finds the nearest entry in a direction that can still be opened. Returns its id and the history moved to it. */
export function stepNavHistory(
  { entries, index }: NavHistory,
  direction: NavDirection,
  canOpen: (id: string) => boolean = () => true,
): { readonly history: NavHistory; readonly id: string } | null {
  for (let place = index + direction; place in entries; place += direction) {
    const id = entries[place];
    if (id !== undefined && canOpen(id)) return { history: { entries, index: place }, id };
  }
  return null;
}
