import { realpathSync } from "node:fs";
import { realpath } from "node:fs/promises";
import { basename, resolve } from "node:path";
import type { ApprovedFolder } from "@shared/bridge/local-computer";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { isFolder, isFolderAsync } from "../host/is-folder";
import type { SavedState } from "./saved-state";

/**
 * The folders that the user has approved for bots, as real paths. The worker compares them as strings, so a symbolic
 * link that a bot creates in place of a folder gives no access to its target.
 */
export class ApprovedFolders {
  readonly #saved: SavedState;
  readonly #onChange: () => void;
  /** The approved folders that did not exist when they were last checked. */
  readonly #missing = new Set<string>();
  readonly #checking = new Set<string>();

  constructor(saved: SavedState, onChange: () => void) {
    this.#saved = saved;
    this.#onChange = onChange;
  }

  get paths(): readonly string[] {
    return this.#saved.current.folders;
  }

  /** Describes the folders as they were at the last check, and checks them again in the background. */
  list(): readonly (ApprovedFolder & { readonly exists: boolean })[] {
    for (const path of this.paths) void this.#checkExists(path);
    return this.paths.map((path) => ({ ...describeFolder(path), exists: !this.#missing.has(path) }));
  }

  has(folder: string): boolean {
    return this.hasRealPath(isNetworkPath(folder) ? folder : realPath(folder));
  }

  /** Like `has`, for a path whose symbolic links are resolved. */
  hasRealPath(folder: string): boolean {
    return this.paths.some((path) => isSamePath(path, folder));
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
    return describeFolder(path);
  }

  forget(folder: string): void {
    const forgotten = [resolve(folder), realPath(folder)];
    const folders = this.paths.filter((path) => !forgotten.some((one) => isSamePath(one, path)));
    this.#saved.change({ folders }, { isUrgent: true });
    this.#onChange();
  }

  async #checkExists(path: string): Promise<void> {
    if (this.#checking.has(path)) return;
    this.#checking.add(path);
    const isMissing = !(await isFolderAsync(path));
    this.#checking.delete(path);
    if (isMissing === this.#missing.has(path)) return;
    if (isMissing) this.#missing.add(path);
    else this.#missing.delete(path);
    this.#onChange();
  }
}

function describeFolder(path: string): ApprovedFolder {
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

/** Like `realPath`, but does not block the shell while a network drive does not respond. */
export function realPathAsync(folder: string): Promise<string> {
  return realpath(folder).catch(() => resolve(folder));
}

function isSamePath(one: string, other: string): boolean {
  return process.platform === "win32" ? one.toLowerCase() === other.toLowerCase() : one === other;
}
