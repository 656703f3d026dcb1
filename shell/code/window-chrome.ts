import type { WindowChrome } from "@shared/code/desktop-modules";

export interface ChromeWindow {
  readChrome(): WindowChrome;
  writeChrome(chrome: WindowChrome): void;
}

/** Gives the window the code application's chrome while code shows, and puts the window's own back afterwards. */
export class ChromeSwap {
  /** Adds the macOS window controls, in the chrome mode that has them. */
  withControls = (chrome: WindowChrome) => chrome;
  readonly #window: ChromeWindow;
  #codeChrome: WindowChrome = {};
  /** Set while code shows. */
  #orvaneChrome: WindowChrome | undefined;

  constructor(window: ChromeWindow) {
    this.#window = window;
  }

  get background(): string | null {
    return this.#codeChrome.backgroundColor ?? null;
  }

  report(chrome: WindowChrome): void {
    this.#codeChrome = { ...this.#codeChrome, ...chrome };
    if (this.#orvaneChrome) this.apply();
  }

  apply(): void {
    this.#orvaneChrome ??= this.#window.readChrome();
    this.#window.writeChrome(this.withControls({ ...this.#orvaneChrome, ...this.#codeChrome }));
  }

  restore(): void {
    if (this.#orvaneChrome) this.#window.writeChrome(this.#orvaneChrome);
    this.#orvaneChrome = undefined;
  }
}
