import type { WindowChrome } from "@shared/code/desktop-modules";

export interface ChromeWindow {
  readChrome(): WindowChrome;
  writeChrome(chrome: WindowChrome): void;
}

/** Applies the code application's window colours while Code is visible, and restores the app's own afterwards. */
export class ChromeSwap {
  /** Replaced on macOS by a function that adds the position of the window's buttons. */
  withControls = (chrome: WindowChrome) => chrome;
  readonly #window: ChromeWindow;
  #codeChrome: WindowChrome = {};
  /** The app's own window chrome, stored while Code is visible. */
  #orvaneChrome: WindowChrome | undefined;

  constructor(window: ChromeWindow) {
    this.#window = window;
  }

  get background(): string | null {
    return this.#codeChrome.backgroundColor ?? null;
  }

  setCodeChrome(chrome: WindowChrome): void {
    this.#codeChrome = { ...this.#codeChrome, ...chrome };
    if (this.#orvaneChrome) this.applyCodeChrome();
  }

  applyCodeChrome(): void {
    this.#orvaneChrome ??= this.#window.readChrome();
    this.#window.writeChrome(this.withControls({ ...this.#orvaneChrome, ...this.#codeChrome }));
  }

  restoreOrvaneChrome(): void {
    if (this.#orvaneChrome) this.#window.writeChrome(this.#orvaneChrome);
    this.#orvaneChrome = undefined;
  }
}
