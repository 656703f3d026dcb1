import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { statusOf } from "@shared/errors/status";
import { sendComputerAction } from "@/lib/computer/computer-actions";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import type { ComputerAction, ComputerState } from "@/lib/records/computer";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import { readWorkspaceFile, type WorkspaceFile, type WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { parentWorkspacePath } from "./workspace-paths";
import { listWorkspaceFolder, readComputerState, type WorkspaceEntry } from "./workspace-requests";

const OPEN_TIMEOUT_MS = 120_000;

const FAILURES: Readonly<Record<ComputerAction, string>> = {
  restart: "The computer was not restarted",
  stop: "The computer was not stopped",
  wake: "The computer was not woken",
};

export type WorkspaceComputerState = ComputerState | "unknown";

export interface WorkspaceBrowserState {
  readonly status: WorkspaceComputerState;
  readonly folder: string;
  /** The folders listed since the last reset, by path. */
  readonly listings: ReadonlyMap<string, readonly WorkspaceEntry[]>;
  readonly search: string;
  readonly loadingFolder?: string;
  readonly file?: WorkspaceFile;
  readonly openingPath?: string;
  readonly pendingAction?: ComputerAction;
  /** Why the folder could not be listed. */
  readonly error?: string;
  /** Why the file that was chosen last could not be opened. */
  readonly fileError?: string;
  /** The path of that file if it is too large to open. It can still be downloaded. */
  readonly largeFile?: string;
}

const EMPTY: Omit<WorkspaceBrowserState, "status"> = {
  folder: WORKSPACE_ROOT,
  listings: new Map(),
  search: "",
  loadingFolder: undefined,
  file: undefined,
  openingPath: undefined,
  pendingAction: undefined,
  error: undefined,
  fileError: undefined,
  largeFile: undefined,
};

/** The state of the Files view. Only the user's own actions wake the computer; polling does not. */
export class WorkspaceBrowser {
  readonly owner: WorkspaceOwner;
  readonly state = new Observable<WorkspaceBrowserState>({ ...EMPTY, status: "unknown" });
  /** Increased by a reset or a stop. Responses to requests of an earlier generation are dropped. */
  #generation = 0;
  #isPolling = false;
  /** The version of the open file, from the listing before it was read. */
  #fileVersion: string | undefined;

  constructor(owner: WorkspaceOwner) {
    this.owner = owner;
  }

  /** Clears the state and lists the root again. */
  refresh(): void {
    this.#clearFiles(this.state.get().status === "unknown" ? "unknown" : "waking");
    void this.#loadFolder(WORKSPACE_ROOT);
  }

  /** Opens a folder, and loads its listing unless that is cached. */
  navigate(folder: string): void {
    const closed = { file: undefined, openingPath: undefined, fileError: undefined };
    this.state.change({ folder, search: "", error: undefined, ...closed });
    if (!this.state.get().listings.has(folder) && this.state.get().loadingFolder !== folder)
      void this.#loadFolder(folder);
  }

  setSearch(search: string): void {
    this.state.change({ search });
  }

  /** If several files are being opened at once, the one chosen last is shown. */
  async openFile(path: string): Promise<void> {
    this.state.change({ openingPath: path, fileError: undefined });
    const version = this.#versionOf(path);
    const outcome = await readWorkspaceFile(this.owner, path, { timeoutMs: OPEN_TIMEOUT_MS }).then(
      (file) => ({ file: { ...file, path } }),
      (error) => ({ fileError: reasonOf(error), largeFile: statusOf(error) === 413 ? path : undefined }),
    );
    if (this.state.get().openingPath !== path) return;
    this.#fileVersion = version;
    this.state.change({ ...outcome, openingPath: undefined });
    if (this.state.get().status === "stopped") void this.poll(); // Reading the file has woken the computer.
  }

  closeFile(): void {
    this.state.change({ file: undefined });
  }

  async controlComputer(action: ComputerAction): Promise<void> {
    this.state.change({ pendingAction: action });
    const hasSucceeded = await sendComputerAction(this.owner, action).then(
      () => true,
      (error) => {
        // The view is reset in any case, so a notice shows the error. It stays until it is closed, because a computer
        // that still runs costs money.
        showError(error, { title: FAILURES[action], shownMs: Number.POSITIVE_INFINITY });
        return false;
      },
    );
    if (hasSucceeded && action !== "stop") return this.refresh();
    this.#clearFiles(hasSucceeded ? "stopped" : "unknown");
    if (!hasSucceeded) await this.poll();
  }

  /** Call when the computer was stopped from elsewhere. The files on screen stay readable. */
  markStopped(): void {
    this.#generation += 1;
    this.state.change({ status: "stopped", loadingFolder: undefined, openingPath: undefined });
  }

  /**
   * Brings the status, the current folder and the open file up to date. Errors are ignored; the next poll catches up.
   */
  async poll(): Promise<void> {
    if (this.#isPolling) return;
    this.#isPolling = true;
    await this.#refreshAll().catch(ignored("the next poll catches up"));
    this.#isPolling = false;
  }

  /** Lists a folder again without a loading state. The list stays as it was on a failure, unless the folder is gone. */
  async reloadQuietly(folder: string): Promise<void> {
    const generation = this.#generation;
    await this.#listFolder(folder, false).catch((error) => {
      if (statusOf(error) !== 404 || generation !== this.#generation) return;
      const { folder: current, listings } = this.state.get();
      this.state.change({
        // The parent's list still contains the folder, so it has to be loaded again too.
        listings: new Map([...listings].filter(([path]) => path === current && path !== folder)),
        ...(folder === current && { error: reasonOf(error) }),
      });
    });
  }

  async #refreshAll(): Promise<void> {
    const generation = this.#generation;
    const status = await readComputerState(this.owner);
    if (generation !== this.#generation || this.state.get().loadingFolder) return;
    this.state.change({ status });
    if (status !== "running") return;
    const { folder, file: open } = this.state.get();
    // A file that was opened by a link can be in another folder.
    const folders = new Set([folder, open ? parentWorkspacePath(open.path) : folder]);
    await Promise.all([...folders].map((listed) => this.reloadQuietly(listed)));
    const { file } = this.state.get();
    const version = file && this.#versionOf(file.path);
    if (!file || (version !== undefined && version === this.#fileVersion)) return;
    const current = await readWorkspaceFile(this.owner, file.path, { mayWake: false });
    if (this.state.get().file !== file) return;
    this.#fileVersion = version;
    if (current.content !== file.content) this.state.change({ file: { ...current, path: file.path } });
  }

  /**
   * A string that changes with the file's content. Undefined if the file is not listed, or its computer does not report
   * it.
   */
  #versionOf(path: string): string | undefined {
    const entries = this.state.get().listings.get(parentWorkspacePath(path));
    const { size, modified } = entries?.find((entry) => entry.path === path) ?? {};
    return modified === undefined ? undefined : `${size} ${modified}`;
  }

  async #loadFolder(folder: string): Promise<void> {
    const generation = this.#generation;
    this.state.change({ loadingFolder: folder, ...(this.state.get().status === "stopped" && { status: "waking" }) });
    const error = await this.#listFolder(folder, true).catch(reasonOf);
    if (generation !== this.#generation) return;
    if (error && this.state.get().folder === folder) this.state.change({ error });
    if (this.state.get().loadingFolder === folder) this.state.change({ loadingFolder: undefined });
    if (error && this.state.get().status === "waking") void this.poll(); // The computer may not have woken.
  }

  async #listFolder(folder: string, mayWake: boolean): Promise<undefined> {
    const generation = this.#generation;
    const { status, entries } = await listWorkspaceFolder(this.owner, folder, { mayWake });
    if (generation !== this.#generation) return;
    this.state.change({ status, listings: new Map(this.state.get().listings).set(folder, entries), error: undefined });
  }

  #clearFiles(status: WorkspaceComputerState): void {
    this.#generation += 1;
    this.state.change({ ...EMPTY, status });
  }
}
