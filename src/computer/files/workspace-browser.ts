import { reasonOf } from "@shared/errors/reason";
import { sendComputerAction } from "@/lib/computer/computer-actions";
import type { ComputerAction, ComputerState } from "@/lib/records/computer";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import { readWorkspaceFile, type WorkspaceFile, type WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { listWorkspaceFolder, readComputerState, type WorkspaceEntry } from "./workspace-requests";

const OPEN_TIMEOUT_MS = 120_000;

export type WorkspaceComputerState = ComputerState | "unknown";

export interface BrowserState {
  readonly status: WorkspaceComputerState;
  readonly folder: string;
  /** The folders listed since the last reset, by path. */
  readonly listings: ReadonlyMap<string, readonly WorkspaceEntry[]>;
  readonly search: string;
  readonly loadingFolder?: string;
  readonly file?: WorkspaceFile;
  readonly openingPath?: string;
  readonly pendingAction?: ComputerAction;
  readonly error?: string;
}

const AT_ROOT = { folder: WORKSPACE_ROOT, listings: new Map(), search: "" };

/** The state of the Files view. Only the user's own actions wake the computer; polls leave a stopped one alone. */
export class WorkspaceBrowser {
  readonly owner: WorkspaceOwner;
  #state: BrowserState = { ...AT_ROOT, status: "unknown" };
  readonly #listeners = new Set<() => void>();
  /** Raised by a reset or a stop. Listings and statuses that were requested earlier are dropped. */
  #generation = 0;
  #isPolling = false;

  constructor(owner: WorkspaceOwner) {
    this.owner = owner;
  }

  readonly state = (): BrowserState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Forgets everything and lists the root again. */
  refresh(): void {
    this.#reset(this.#state.status === "unknown" ? "unknown" : "waking");
    void this.#load(WORKSPACE_ROOT);
  }

  navigate(folder: string): void {
    this.#update({ folder, search: "", file: undefined, openingPath: undefined });
    if (!this.#state.listings.has(folder) && this.#state.loadingFolder !== folder) void this.#load(folder);
  }

  setSearch(search: string): void {
    this.#update({ search });
  }

  /** If openings overlap, the file chosen last is shown. */
  async openFile(path: string): Promise<void> {
    this.#update({ openingPath: path });
    const outcome = await readWorkspaceFile(this.owner, path, { timeoutMs: OPEN_TIMEOUT_MS }).then(
      (file) => ({ file: { ...file, path }, error: undefined }),
      (error) => ({ error: reasonOf(error) }),
    );
    if (this.#state.openingPath !== path) return;
    this.#update({ ...outcome, openingPath: undefined });
    if (this.#state.status === "stopped") void this.poll(); // The read has woken the computer.
  }

  closeFile(): void {
    this.#update({ file: undefined });
  }

  async control(action: ComputerAction): Promise<void> {
    this.#update({ pendingAction: action });
    const hasSucceeded = await sendComputerAction(this.owner, action).then(
      () => true,
      () => false,
    );
    if (action !== "stop") return this.refresh();
    this.#reset(hasSucceeded ? "stopped" : "unknown");
    if (!hasSucceeded) await this.poll();
  }

  /** Call when the computer was stopped from elsewhere. What is on screen stays readable. */
  noteStopped(): void {
    this.#generation += 1;
    this.#update({ status: "stopped", loadingFolder: undefined, openingPath: undefined });
  }

  /** Brings the status, the current folder and the open file up to date. Errors are ignored; the next poll catches up. */
  async poll(): Promise<void> {
    if (this.#isPolling) return;
    this.#isPolling = true;
    await this.#catchUp().catch(() => {});
    this.#isPolling = false;
  }

  /** Lists a folder again without a loading state. A failure changes nothing. */
  async reloadQuietly(folder: string): Promise<void> {
    await this.#list(folder, false).catch(() => {});
  }

  async #catchUp(): Promise<void> {
    const generation = this.#generation;
    const status = await readComputerState(this.owner);
    if (generation !== this.#generation || this.#state.loadingFolder) return;
    this.#update({ status });
    if (status !== "running") return;
    await this.reloadQuietly(this.#state.folder);
    const { file } = this.#state;
    if (!file) return;
    const current = await readWorkspaceFile(this.owner, file.path, { mayWake: false });
    if (this.#state.file === file && current.content !== file.content) {
      this.#update({ file: { ...current, path: file.path } });
    }
  }

  async #load(folder: string): Promise<void> {
    const generation = this.#generation;
    this.#update({ loadingFolder: folder, ...(this.#state.status === "stopped" && { status: "waking" }) });
    const error = await this.#list(folder, true).catch(reasonOf);
    if (generation !== this.#generation) return;
    if (error) this.#update({ error });
    if (this.#state.loadingFolder === folder) this.#update({ loadingFolder: undefined });
  }

  async #list(folder: string, mayWake: boolean): Promise<undefined> {
    const generation = this.#generation;
    const { status, entries } = await listWorkspaceFolder(this.owner, folder, { mayWake });
    if (generation !== this.#generation) return;
    this.#update({ status, listings: new Map(this.#state.listings).set(folder, entries), error: undefined });
  }

  #reset(status: WorkspaceComputerState): void {
    this.#generation += 1;
    this.#state = { ...AT_ROOT, status };
    this.#update({});
  }

  #update(change: Partial<BrowserState>): void {
    this.#state = { ...this.#state, ...change };
    for (const listener of [...this.#listeners]) listener();
  }
}
