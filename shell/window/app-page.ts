import type { AppWindow } from "../host/app-window";
import type { RendererLog } from "../log/renderer-log";
import { CrashGuard } from "./crash-guard";
import { CRASH_PAGE_PATH } from "./crash-page";

/** Loads the app's page into the window, and reloads it after a crash. */
export class AppPage {
  /**
   * Resolves when the app has loaded for the first time. Less urgent work, such as showing the tray icon, should wait
   * for it.
   */
  readonly firstLoad: Promise<void>;
  #markLoaded = () => {};
  readonly #window: AppWindow;
  readonly #origin: string;
  readonly #log: RendererLog;
  readonly #crashes = new CrashGuard({ reload: () => void this.load(), showCrashPage: () => this.#showCrashPage() });
  #showsCrashPage = false;
  /** Whether the window has left the initial blank page. */
  #hasBeenHome = false;

  constructor(window: AppWindow, origin: string, log: RendererLog) {
    this.#window = window;
    this.#origin = origin;
    this.#log = log;
    this.firstLoad = new Promise((resolve) => {
      this.#markLoaded = resolve;
    });
  }

  load(path = "/"): Promise<void> {
    return this.#window
      .load(this.#origin + path)
      .catch((error) => this.#log.logRenderer(`[renderer] load failed: ${error.message}`));
  }

  isCrashPage(address: string): boolean {
    return address === this.#origin + CRASH_PAGE_PATH;
  }

  handleDocumentOpened(address: string): void {
    this.#showsCrashPage = this.isCrashPage(address);
    const isHome = new URL(address).origin === this.#origin;
    // Load the app again: an iframe can navigate the window to about:blank, which makes no request that could be
    // blocked.
    if (!isHome && this.#hasBeenHome) void this.load();
    this.#hasBeenHome ||= isHome;
  }

  handleDocumentLoaded(): void {
    if (this.#hasBeenHome) this.#markLoaded();
    this.#crashes.handleLoad();
  }

  handleCrash(reason: string, exitCode: number): void {
    this.#log.logRenderer(`[renderer] gone: ${reason} exitCode=${exitCode}`);
    this.#crashes.handleCrash();
  }

  #showCrashPage(): void {
    if (!this.#showsCrashPage) void this.load(CRASH_PAGE_PATH); // If the crash page crashes too, give up.
    this.#showsCrashPage = true;
  }
}
