/**
 * Direct access to localStorage by the actual names of entries. Use `stored.ts` instead: it keeps the accounts' data
 * apart.
 */

export function readText(name: string): string | undefined {
  try {
    return globalThis.localStorage.getItem(name) ?? undefined;
  } catch {
    return undefined;
  }
}

/** Writes an entry. Returns false if storage is full or disabled. */
export function writeText(name: string, text: string): boolean {
  try {
    globalThis.localStorage.setItem(name, text);
    return true;
  } catch {
    return false;
  }
}

export function removeText(name: string): void {
  try {
    globalThis.localStorage.removeItem(name);
  } catch {
    // storage is disabled, so there is nothing to remove
  }
}

export function storedNames(): readonly string[] {
  try {
    return Object.keys(globalThis.localStorage);
  } catch {
    return [];
  }
}

/** Clears the tab's session storage: the address of a sign-in, and a permission to act as another account. */
export function clearTabStorage(): void {
  try {
    globalThis.sessionStorage.clear();
  } catch {
    // storage is disabled, so there is nothing to clear
  }
}
