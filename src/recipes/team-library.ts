import { useSyncExternalStore } from "react";

export interface LibraryRequest {
  /** A recipe link to load at once. */
  readonly initialUrl?: string;
  /** "explore" by default. Nothing in the app asks for "scout". */
  readonly view?: LibraryView;
}

export type LibraryView = "explore" | "import" | "scout";

let request: LibraryRequest | undefined;
const listeners = new Set<() => void>();

/** Opens the team library from anywhere. `TeamLibraryHost` shows it. */
export function openTeamLibrary(wanted: LibraryRequest = {}): void {
  setRequest({ ...wanted });
}

export function closeTeamLibrary(): void {
  setRequest(undefined);
}

/** Undefined while the library is closed. */
export function useLibraryRequest(): LibraryRequest | undefined {
  return useSyncExternalStore(subscribe, () => request);
}

function setRequest(next: LibraryRequest | undefined): void {
  request = next;
  for (const changed of listeners) changed();
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}
