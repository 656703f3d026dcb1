import type { DevTools } from "../host/devtools";

interface Options {
  readonly platform: string;
  readonly quit: () => void;
  readonly restart: (parameters: readonly string[]) => void;
}

/**
 * Handles the closing of the app's window. On macOS the app keeps running, as browsers do; elsewhere it quits. Opening
 * a new window restarts the shell, because its services belong to one window.
 */
export class WindowLife {
  readonly #devtools: Pick<DevTools, "on">;
  readonly #options: Options;
  #isClosed = false;

  constructor(devtools: Pick<DevTools, "on">, options: Options) {
    this.#devtools = devtools;
    this.#options = options;
  }

  handleClose(): void {
    if (this.#options.platform !== "darwin") {
      this.#options.quit();
      return;
    }
    this.#isClosed = true;
    // Clicking the Dock icon makes the browser open its own window.
    this.#devtools.on("Target.targetCreated", ({ targetInfo }) => {
      if (targetInfo.type === "page") this.reopen();
    });
  }

  /** Opens a new window if the app's window has been closed. Returns whether it did. */
  reopen(parameters: readonly string[] = []): boolean {
    const wasClosed = this.#isClosed;
    this.#isClosed = false;
    if (wasClosed) this.#options.restart(parameters);
    return wasClosed;
  }
}
