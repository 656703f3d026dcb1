import type { CodeModules } from "@shared/code/desktop-modules";

const UPDATE_PREP_DEADLINE_MS = 35_000;
const QUIT_DEADLINE_MS = 20_000;

export interface QuitDependencies {
  /** The loaded modules of the code application; undefined if it was not used in this run. */
  readonly loaded: () => Pick<CodeModules, "daemon" | "transport" | "quit" | "settings"> | undefined;
  readonly loadDaemonModule: () => CodeModules["daemon"];
  readonly available: () => boolean;
  readonly updateReplacesCode: boolean;
  /** Tells the code pages to stop reconnecting. */
  readonly announceQuit: () => void;
}

/**
 * Stops what the code application runs outside the window, before a quit or an update. The work runs once; later calls
 * wait for it. It never rejects, and never outlasts its deadline.
 */
export class QuitHandOff {
  readonly #dependencies: QuitDependencies;
  #work: Promise<void> | undefined;

  constructor(dependencies: QuitDependencies) {
    this.#dependencies = dependencies;
  }

  beforeQuit({ forUpdate = false } = {}): Promise<void> {
    this.#work ??= this.#stopCode(forUpdate, `failed to stop the daemon on ${forUpdate ? "update" : "quit"}`);
    return this.#work;
  }

  prepareForUpdate(): Promise<void> {
    this.#work ??= this.#stopCode(true, "failed to free Code's files for the update");
    return this.#work;
  }

  async #stopCode(forUpdate: boolean, failure: string): Promise<void> {
    const code = this.#dependencies.loaded();
    if (!code) return forUpdate ? this.#sweepEnginesForUpdate() : undefined;
    try {
      const { daemon, transport, quit, settings } = code;
      transport.closeAllTransportSessions();
      this.#dependencies.announceQuit();
      if (!daemon.isOwnDaemonRunning() && !(forUpdate && this.#dependencies.updateReplacesCode)) return;
      if (forUpdate) {
        const freed = daemon.prepareForUpdateInstall({ alwaysStopDaemon: true });
        return await withDeadline(freed, UPDATE_PREP_DEADLINE_MS, "freeing Code's files for the update");
      }
      const stopped = quit.stopDaemonOnQuit({
        settings: settings.settingsStore,
        isOwnDaemonRunning: daemon.isOwnDaemonRunning,
        stopDaemon: () => daemon.stopDaemon("quit"),
      });
      await withDeadline(stopped, QUIT_DEADLINE_MS, "stopping Code's daemon");
    } catch (error) {
      console.warn(`[code] ${failure}`, error);
    }
  }

  /** Stops engines that an earlier run left running, because their open files would block the update. */
  async #sweepEnginesForUpdate(): Promise<void> {
    const { updateReplacesCode, available, loadDaemonModule } = this.#dependencies;
    if (!updateReplacesCode || !available()) return;
    try {
      const closed = loadDaemonModule().prepareForUpdateInstall({ alwaysStopDaemon: false });
      await withDeadline(closed, UPDATE_PREP_DEADLINE_MS, "closing Code's engines for the update");
    } catch (error) {
      console.warn("[code] failed to close Code's engines for the update", error);
    }
  }
}

function withDeadline(work: Promise<void>, limitMs: number, label: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      console.warn(`[code] ${label} took over ${limitMs / 1000} s; going on without it`);
      resolve();
    }, limitMs);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
