import { useSyncExternalStore } from "react";

export interface LibraryRequest {
  /** A recipe link to load at once. */
  readonly initialUrl?: string;
}

let request: LibraryRequest | undefined;
const listeners = new Set<() => void>();

/** Opens the team library from anywhere. `TeamLibraryHost` shows it. */
export function openTeamLibrary(initialUrl?: string): void {
  setRequest({ ...(initialUrl && { initialUrl }) });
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
