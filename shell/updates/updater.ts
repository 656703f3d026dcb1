import type { UpdaterState } from "@shared/bridge";
import { reasonOf } from "@shared/errors/reason";
import type { Release } from "@shared/start/release";
import isNewer from "semver/functions/gt";
import { type DownloadedUpdate, downloadUpdate, readUpdateInfo, type UpdateInfo } from "./update-framework";
import { assertInfoMatchesSigned, NoFeedError, verifyManifest } from "./update-trust";

export interface UpdaterOptions {
  /** The release of this copy; undefined in a checkout, which never updates itself. */
  readonly release: Release | undefined;
  readonly isStoreBuild: boolean;
  readonly installFolder: string;
  readonly feed: Promise<string>;
  /** The error of the last installation, if it failed and the previous version was restored. */
  readonly lastError?: string | undefined;
  readonly quit: () => void;
}

/** An unpacked update that the start script installs once the app's processes have ended. */
export interface StagedUpdate {
  readonly folder: string;
  readonly restart: boolean;
}

/**
 * Checks for, downloads and installs updates. Its states are idle, checking, available, downloading, downloaded and
 * installing; any step can end in an error.
 */
export class Updater {
  readonly #options: UpdaterOptions;
  readonly #listeners = new Set<(state: UpdaterState) => void>();
  #state: UpdaterState = { status: "idle" };
  #checked: UpdateInfo | undefined;
  #downloaded: DownloadedUpdate | undefined;
  #unpacking: Promise<string> | undefined;
  #wantsRestart = false;

  constructor(options: UpdaterOptions) {
    this.#options = options;
    const reason = this.#reasonNotToUpdate();
    if (reason) this.#state = { status: "idle", message: reason };
    else if (options.lastError) this.#state = { status: "error", message: options.lastError };
  }

  get state(): UpdaterState {
    return this.#state;
  }

  get isSelfUpdating(): boolean {
    return this.#reasonNotToUpdate() === undefined;
  }

  onState(listener: (state: UpdaterState) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  updateInstallsOnQuit(): boolean {
    return this.#state.status === "downloaded" || this.#state.status === "installing";
  }

  async check(): Promise<UpdaterState> {
    const { release } = this.#options;
    if (!release || !this.isSelfUpdating || !["idle", "available", "error"].includes(this.#state.status))
      return this.#state;
    const { version } = release;
    this.#set({ status: "checking" });
    try {
      const feed = await this.#options.feed;
      const signed = await verifyManifest(feed, release.publicKey);
      const info = await readUpdateInfo(feed);
      assertInfoMatchesSigned(info, signed);
      this.#checked = info;
      if (info && isNewer(info.version, version)) this.#set({ status: "available", version: info.version });
      else this.#set({ status: "idle", version, message: "up-to-date" });
    } catch (error) {
      if (error instanceof NoFeedError)
        this.#set({ status: "idle", version, message: "No updates published for this platform yet." });
      else this.#fail("check", error);
    }
    return this.#state;
  }

  async download(): Promise<UpdaterState> {
    const { release, installFolder } = this.#options;
    const info = this.#checked;
    if (!release || !info || this.#state.status !== "available") return this.#state;
    const { version } = info;
    const showProgress = (exact: number) => {
      const percent = Math.round(exact);
      if (percent !== this.#state.percent) this.#set({ status: "downloading", version, percent });
    };
    showProgress(0);
    try {
      const feed = await this.#options.feed;
      assertInfoMatchesSigned(info, await verifyManifest(feed, release.publicKey));
      this.#downloaded = await downloadUpdate(feed, info, installFolder, showProgress);
      this.#set({ status: "downloaded", version });
    } catch (error) {
      this.#fail("download", error);
    }
    return this.#state;
  }

  /**
   * Quits the app, so that it restarts in the new version. `prepare` stops all programs that run from the installed
   * copy.
   */
  async install(prepare?: () => Promise<void>): Promise<void> {
    if (this.#state.status !== "downloaded") return;
    this.#set({ ...this.#state, status: "installing" });
    if (!(await this.#unpack())) return;
    await prepare?.().catch((error) =>
      console.warn("[orvane updater] preparing to install failed; installing anyway:", error),
    );
    this.#wantsRestart = true;
    setImmediate(this.#options.quit);
  }

  /** Call this whenever the app quits. Returns a downloaded update, which is then installed. */
  async stageForQuit(): Promise<StagedUpdate | undefined> {
    const folder = this.updateInstallsOnQuit() ? await this.#unpack() : undefined;
    return folder ? { folder, restart: this.#wantsRestart } : undefined;
  }

  async #unpack(): Promise<string | undefined> {
    try {
      this.#unpacking ??= this.#downloaded?.unpack();
      return await this.#unpacking;
    } catch (error) {
      this.#unpacking = undefined;
      this.#fail("install", error);
      return undefined;
    }
  }

  #reasonNotToUpdate(): string | undefined {
    if (!this.#options.release) return "Updates apply to the installed app only.";
    return this.#options.isStoreBuild ? "The Microsoft Store keeps this app up to date." : undefined;
  }

  #fail(step: string, error: unknown): void {
    console.warn(`[orvane updater] ${step} failed:`, reasonOf(error));
    this.#set({ status: "error", message: reasonOf(error) });
  }

  #set(state: UpdaterState): void {
    this.#state = state;
    for (const listener of this.#listeners) listener(state);
  }
}
