import { type FSWatcher, watch } from "node:fs";
import { basename, resolve } from "node:path";
import { ARTBOARDS_DIR, ASSETS_DIR, DESIGN_DIR } from "@shared/design/folder-layout";
import { TEMPORARY_SUFFIX } from "@shared/files/atomic-write";

const WATCH_DEBOUNCE_MS = 120;
/** How often to look for a watched folder that has been removed or replaced. */
const REATTACH_INTERVAL_MS = 500;

export interface WatchListeners {
  /** Gets the files that changed, once changes pause. */
  readonly onChange: (files: string[]) => void;
  /** Is called at every change, long before `onChange` if changes do not pause. */
  readonly onActivity?: () => void;
  /** Gets the path of a folder that cannot be watched. */
  readonly onFailure?: (folder: string) => void;
}

/** Reports changed files as paths relative to `design/`, and returns the function that stops watching. */
export function watchDesignFiles(root: string, listeners: WatchListeners): () => void {
  return watchFolders(resolve(root, DESIGN_DIR), ["", `${ARTBOARDS_DIR}/`], listeners);
}

/**
 * Watches subfolders of `base`, each given with a slash behind it. It does not watch the tree: a recursive watch on Linux
 * loses a file once a rename has replaced it. After a folder was replaced, it reports the last one as changed. While a
 * folder cannot be watched, it goes on trying, and calls `onFailure` once.
 */
export function watchFolders(
  base: string,
  subfolders: readonly string[],
  { onChange, onActivity, onFailure }: WatchListeners,
): () => void {
  const folders = subfolders.map((prefix) => ({ prefix, path: resolve(base, prefix) }));
  const ownNames = new Set(folders.map(({ path }) => basename(path)));
  const pending = new Set<string>();
  let watchers: FSWatcher[] = [];
  let debounceTimer: NodeJS.Timeout | undefined;
  let reattachTimer: NodeJS.Timeout | undefined;
  let hasFailed = false;

  function attach(): boolean {
    detach();
    try {
      for (const { prefix, path } of folders) {
        const watcher = watch(path, (_event, name) => name && handleEvent(prefix, name));
        watchers.push(watcher.on("error", attachLater));
      }
      hasFailed = false;
      return true;
    } catch {
      if (!hasFailed) onFailure?.(folders[watchers.length]?.path ?? base);
      hasFailed = true;
      attachLater();
      return false;
    }
  }

  function attachLater(): void {
    clearTimeout(reattachTimer);
    reattachTimer = setTimeout(() => {
      // Any board may have changed while nothing was watching.
      if (attach()) report((subfolders.at(-1) ?? "").slice(0, -1));
    }, REATTACH_INTERVAL_MS);
  }

  function detach(): void {
    clearTimeout(reattachTimer);
    for (const watcher of watchers) watcher.close();
    watchers = [];
  }

  function handleEvent(prefix: string, name: string): void {
    // A watcher stays with a folder that is removed or replaced, as a version control checkout does.
    if (ownNames.has(name)) attachLater();
    else if (!isIgnored(name)) report(prefix + name);
  }

  function report(file: string): void {
    onActivity?.();
    pending.add(file);
    clearTimeout(debounceTimer);
    debounceTimer = setTimeout(() => {
      onChange([...pending]);
      pending.clear();
    }, WATCH_DEBOUNCE_MS);
  }

  attach();
  return () => {
    detach();
    clearTimeout(debounceTimer);
  };
}

/** Whether the name is not part of the design's text: the images, or a hidden one such as the version history. */
function isIgnored(name: string): boolean {
  return name === ASSETS_DIR || name.startsWith(".") || name.endsWith(TEMPORARY_SUFFIX);
}
