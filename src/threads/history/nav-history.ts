import { useSyncExternalStore } from "react";

/** The bots and groups that were opened, the oldest first, and which of them is current: -1 while there is none. */
export interface NavHistory {
  readonly entries: readonly string[];
  readonly index: number;
}

export type NavDirection = -1 | 1;

const MOST_ENTRIES = 50;

/** One for the page: it lives until the page reloads. */
let history: NavHistory = { entries: [], index: -1 };
const listeners = new Set<() => void>();

export function useNavHistory(): NavHistory {
  return useSyncExternalStore(subscribe, currentNavHistory);
}

export function currentNavHistory(): NavHistory {
  return history;
}

export function setNavHistory(changed: NavHistory): void {
  if (changed === history) return;
  history = changed;
  for (const listener of [...listeners]) listener();
}

/** Opening something new cuts off what lay ahead; opening what is current changes nothing. */
export function pushNavEntry(before: NavHistory, id: string): NavHistory {
  const { entries, index } = before;
  if (id === "" || id === entries[index]) return before;
  const kept = [...entries.slice(0, index + 1), id].slice(-MOST_ENTRIES);
  return { entries: kept, index: kept.length - 1 };
}

/** The nearest entry in a direction that can still be opened, and the history with it as the current one. */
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

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
