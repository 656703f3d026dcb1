import { Observable, useObservable } from "@/lib/observable/observable";

export interface LibraryRequest {
  /** A recipe link to load at once. */
  readonly initialUrl?: string;
  /** "explore" by default. Nothing in the app asks for "scout". */
  readonly view?: LibraryView;
}

export type LibraryView = "explore" | "import" | "scout";

const library = new Observable<{ readonly request: LibraryRequest | undefined }>({ request: undefined });

/** Opens the team library from anywhere. `TeamLibraryHost` shows it. */
export function openTeamLibrary(wanted: LibraryRequest = {}): void {
  library.change({ request: { ...wanted } });
}

export function closeTeamLibrary(): void {
  library.change({ request: undefined });
}

/** Undefined while the library is closed. */
export function useLibraryRequest(): LibraryRequest | undefined {
  return useObservable(library).request;
}
