import { realpathSync } from "node:fs";
import { basename, resolve } from "node:path";
import type { ApprovedFolder } from "@shared/bridge/local-computer";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { isFolder } from "../host/is-folder";
import type { SavedState } from "./saved-state";

/**
 * The folders that the user has approved for bots, as real paths. The worker compares them as strings, so a symbolic
 * link that a bot creates in place of a folder gives no access to its target.
 */
export class ApprovedFolders {
  readonly #saved: SavedState;
  readonly #onChange: () => void;

  constructor(saved: SavedState, onChange: () => void) {
    this.#saved = saved;
    this.#onChange = onChange;
  }

  get paths(): readonly string[] {
    return this.#saved.current.folders;
  }

  list(): readonly (ApprovedFolder & { readonly exists: boolean })[] {
    return this.paths.map((path) => ({ ...described(path), exists: isFolder(path) }));
  }

  has(folder: string): boolean {
    const wanted = isNetworkPath(folder) ? folder : realPath(folder);
    return this.paths.some((path) => isSamePath(path, wanted));
  }

  /**
   * Approves a folder. Call this only after the user has chosen exactly this path in a dialog of the shell. It must be
   * a real path, as returned by `realPath`, because bots can replace the folder by a symbolic link while the dialog is
   * open.
   */
  approve(path: string): ApprovedFolder {
    if (!isFolder(path)) throw new Error(`"${path}" is not a folder on this computer`);
    if (!isSamePath(realPath(path), path)) throw new Error(`"${path}" has just become a link. Choose the folder again`);
    if (!this.has(path)) {
      this.#saved.change({ folders: [...this.paths, path] });
      this.#onChange();
    }
    return described(path);
  }

  forget(folder: string): void {
    const forgotten = [resolve(folder), realPath(folder)];
    this.#saved.change({ folders: this.paths.filter((path) => !forgotten.some((one) => isSamePath(one, path))) });
    this.#onChange();
  }
}

function described(path: string): ApprovedFolder {
  return { path, name: basename(path) || path };
}

/** Resolves the symbolic links of a path, as far as it exists. */
export function realPath(folder: string): string {
  try {
    return realpathSync.native(folder);
  } catch {
    return resolve(folder);
  }
}

function isSamePath(one: string, other: string): boolean {
  return process.platform === "win32" ? one.toLowerCase() === other.toLowerCase() : one === other;
}
