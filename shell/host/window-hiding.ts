import { ignored } from "@shared/errors/ignored";
import type { PageMessages } from "./page-messages";
import type { SystemWindow } from "./system-desktop";
import type { Rectangle, WindowPlace } from "./window-place";

interface HideableWindow {
  readonly messages: Pick<PageMessages, "run">;
  readPlace(): Promise<WindowPlace>;
  workAreas(): Promise<readonly Rectangle[]>;
  setState(state: WindowPlace["state"]): Promise<void>;
  moveTo(bounds: Rectangle): Promise<void>;
}

export type FitBounds = (bounds: Rectangle, workAreas: readonly Rectangle[]) => Rectangle;

const MINIMIZE_TIMEOUT_MS = 2000;
const PAGE_HIDDEN = `document.hidden || new Promise((resolve) =>
  document.addEventListener("visibilitychange", () => resolve(true), { once: true }))`;

/** Hides the app's window from the screen and the taskbar, and restores it at its previous position. */
export class WindowHiding {
  /** If undefined, `hide` only minimises the window. */
  systemWindow: SystemWindow | undefined;
  /** Returns the bounds for showing the window again if the screens have changed while it was hidden. */
  fitBounds: FitBounds = (bounds) => bounds;
  readonly #window: HideableWindow;
  #placeBefore: WindowPlace | undefined;
  #workAreasBefore: Promise<readonly Rectangle[]> | undefined;
  #queue: Promise<unknown> = Promise.resolve();

  constructor(window: HideableWindow) {
    this.#window = window;
  }

  get isHidden(): boolean {
    return this.#placeBefore !== undefined;
  }

  /** Whether the system has taken the window off the screen. The browser then reports a wrong place for it. */
  get isWithdrawn(): boolean {
    return this.isHidden && this.systemWindow !== undefined;
  }

  hide(): Promise<void> {
    return this.runInOrder(async () => {
      const place = await this.#window.readPlace();
      // Without `systemWindow` the user can restore the window from the taskbar, so check whether it is still
      // minimised.
      if (this.#placeBefore && (this.systemWindow || place.state === "minimized")) return;
      this.#placeBefore = place.state === "minimized" ? { ...place, state: "normal" } : place;
      this.#workAreasBefore = this.#window.workAreas().catch(ignored("the window is fitted when it is shown", []));
      await this.#window.setState("minimized");
      if (!this.systemWindow) return;
      // Wait until the page knows that it is hidden. Once the window is withdrawn, the browser no longer reports it.
      const timeout = new Promise((resolve) => setTimeout(resolve, MINIMIZE_TIMEOUT_MS));
      await Promise.race([this.#window.messages.run(PAGE_HIDDEN).catch(ignored("the page is loading")), timeout]);
      await this.systemWindow.withdraw();
    });
  }

  /** Shows the window, also if the user has minimised it. */
  show(): Promise<void> {
    return this.runInOrder(async () => {
      const place = this.#placeBefore;
      if (!place) {
        if ((await this.#window.readPlace()).state === "minimized") await this.#window.setState("normal");
        return;
      }
      this.#placeBefore = undefined;
      await this.systemWindow?.restore();
      await this.#window.setState("normal");
      if (place.state !== "normal") return this.#window.setState(place.state);
      const workAreas = await this.#window.workAreas();
      const isSameDesktop = JSON.stringify(workAreas) === JSON.stringify(await this.#workAreasBefore);
      await this.#window.moveTo(isSameDesktop ? place.bounds : this.fitBounds(place.bounds, workAreas));
    });
  }

  /**
   * Runs a change of the window's place after `hide` and `show`, which would otherwise undo it with their last steps.
   */
  runInOrder(step: () => Promise<void>): Promise<void> {
    const done = this.#queue.then(step);
    this.#queue = done.catch(ignored("the caller handles it"));
    return done;
  }
}
