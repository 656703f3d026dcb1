import { type FSWatcher, watch } from "node:fs";
import { basename, resolve } from "node:path";
import { ARTBOARDS_DIR, ASSETS_DIR, DESIGN_DIR } from "@shared/design/folder-layout";
import { TEMPORARY_SUFFIX } from "@shared/files/atomic-write";

const WATCH_DEBOUNCE_MS = 120;
/** How often to look for a watched folder that has been removed or replaced. */
const REATTACH_INTERVAL_MS = 500;

export interface WatchListeners {
  /** Called with the changed files once changes pause. */
  readonly onChange: (files: string[]) => void;
  /** Called at every change, which can be long before `onChange`. */
  readonly onActivity?: () => void;
  /** Called with the path of a folder that cannot be watched. */
  readonly onFailure?: (folder: string) => void;
}

/**
 * Watches a design and reports changed files as paths relative to `design/`. Returns the function that stops watching.
 */
export function watchDesignFiles(root: string, listeners: WatchListeners): () => void {
  return watchFolders(resolve(root, DESIGN_DIR), ["", `${ARTBOARDS_DIR}/`], listeners);
}

/** Like `watchDesignFiles`, for the design's pictures. Their folder may be missing, for example after a checkout. */
export function watchPictures(root: string, listeners: WatchListeners): () => void {
  return watchFolders(resolve(root, DESIGN_DIR), [`${ASSETS_DIR}/`], listeners);
}

/**
 * Watches subfolders of `base`, each given with a trailing slash. Each has its own watcher, because a recursive watch
 * on Linux loses a file once a rename has replaced it. After a subfolder was replaced, `onChange` receives the last of
 * `subfolders`, since any file may have changed. If a subfolder cannot be watched, calls `onFailure` once and keeps
 * retrying.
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
      // Report a change, because any board may have changed while no watcher was attached.
      if (attach()) report((subfolders.at(-1) ?? "").slice(0, -1));
    }, REATTACH_INTERVAL_MS);
  }

  function detach(): void {
    clearTimeout(reattachTimer);
    for (const watcher of watchers) watcher.close();
    watchers = [];
  }

  function handleEvent(prefix: string, name: string): void {
    // Reattach when a folder is removed or replaced, as by a version control checkout: its watcher still follows the
    // old folder.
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

/**
 * Whether to ignore changes of this entry: the images' folder, which has a watcher of its own, temporary files, and
 * hidden entries such as the version history.
 */
function isIgnored(name: string): boolean {
  return name === ASSETS_DIR || name.startsWith(".") || name.endsWith(TEMPORARY_SUFFIX);
}
