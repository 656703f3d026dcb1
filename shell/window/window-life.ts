import type { DevTools } from "../host/devtools";

interface Options {
  readonly platform: string;
  readonly quit: () => void;
  readonly restart: (parameters: readonly string[]) => void;
}

/**
 * On macOS the app outlives its window, as its browser does; elsewhere it quits. A new window takes a new start, because
 * the shell's services are bound to the one they were made for.
 */
export class WindowLife {
  readonly #devtools: Pick<DevTools, "on">;
  readonly #options: Options;
  #isClosed = false;

  constructor(devtools: Pick<DevTools, "on">, options: Options) {
    this.#devtools = devtools;
    this.#options = options;
  }

  closed(): void {
    if (this.#options.platform !== "darwin") {
      this.#options.quit();
      return;
    }
    this.#isClosed = true;
    // A click on the Dock's icon makes the browser open a window of its own.
    this.#devtools.on("Target.targetCreated", ({ targetInfo }) => {
      if (targetInfo.type === "page") this.reopen();
    });
  }

  /** Opens a new window if the app's has been closed, and returns whether it does. */
  reopen(parameters: readonly string[] = []): boolean {
    const wasClosed = this.#isClosed;
    this.#isClosed = false;
    if (wasClosed) this.#options.restart(parameters);
    return wasClosed;
  }
}
