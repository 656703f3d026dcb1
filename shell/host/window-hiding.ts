import { ignored } from "@shared/errors/ignored";
import type { PageMessages } from "./page-messages";
import type { SystemWindow } from "./system-desktop";
import type { Rectangle, WindowPlace } from "./window-place";

interface HideableWindow {
  readonly messages: Pick<PageMessages, "run">;
  place(): Promise<WindowPlace>;
  setState(state: WindowPlace["state"]): Promise<void>;
  moveTo(bounds: Rectangle): Promise<void>;
}

const MINIMIZE_TIMEOUT_MS = 2000;
const PAGE_HIDDEN = `document.hidden || new Promise((resolve) =>
  document.addEventListener("visibilitychange", () => resolve(true), { once: true }))`;

/** Takes the window off the screen and the taskbar, and brings it back where it was. */
export class WindowHiding {
  /** Without it, the window is only minimised. */
  systemWindow: SystemWindow | undefined;
  readonly #window: HideableWindow;
  #placeBefore: WindowPlace | undefined;
  #queue: Promise<unknown> = Promise.resolve();

  constructor(window: HideableWindow) {
    this.#window = window;
  }

  get isHidden(): boolean {
    return this.#placeBefore !== undefined;
  }

  hide(): Promise<void> {
    return this.#inOrder(async () => {
      const place = await this.#window.place();
      // A window that is only minimised may have been restored by the user.
      if (this.#placeBefore && (this.systemWindow || place.state === "minimized")) return;
      this.#placeBefore = place.state === "minimized" ? { ...place, state: "normal" } : place;
      await this.#window.setState("minimized");
      if (!this.systemWindow) return;
      // Once withdrawn, a page that does not know yet that it is hidden would go on as if the user saw it.
      const timeout = new Promise((resolve) => setTimeout(resolve, MINIMIZE_TIMEOUT_MS));
      await Promise.race([this.#window.messages.run(PAGE_HIDDEN).catch(ignored("the page is loading")), timeout]);
      await this.systemWindow.withdraw();
    });
  }

  /** Also restores a window that the user has minimised. */
  show(): Promise<void> {
    return this.#inOrder(async () => {
      const place = this.#placeBefore;
      if (!place) {
        if ((await this.#window.place()).state === "minimized") await this.#window.setState("normal");
        return;
      }
      this.#placeBefore = undefined;
      await this.systemWindow?.restore();
      await this.#window.setState("normal");
      if (place.state === "normal") await this.#window.moveTo(place.bounds);
      else await this.#window.setState(place.state);
    });
  }

  /** A second click must not overtake the first. */
  #inOrder(step: () => Promise<void>): Promise<void> {
    const done = this.#queue.then(step);
    this.#queue = done.catch(ignored("the caller handles it"));
    return done;
  }
}
