import { reasonOf } from "@shared/errors/reason";
import type { OpenOverlayHelper, OverlayCommand, OverlayHelper, ScreenRectangle } from "./overlay-helper";

interface Options {
  /** Starts the overlay's helper program; undefined if bots cannot use the screen. */
  readonly openHelper: OpenOverlayHelper | undefined;
  readonly onStop: () => void;
  /** Called when the overlay appears or disappears. */
  readonly onChange: () => void;
}

const LINGER_MS = 6000;
const CLICKS: ReadonlySet<string> = new Set(["click", "double_click", "right_click"]);

/**
 * An overlay with a Stop button. It is displayed while a bot sees or controls the screen, and for six seconds
 * afterwards. A helper program draws it, because browser windows cannot be transparent.
 */
export class ControlOverlay {
  readonly #options: Options;
  #helper: Promise<OverlayHelper | undefined> | undefined;
  #inFlight = 0;
  #isVisible = false;
  #linger: NodeJS.Timeout | undefined;
  #rect: ScreenRectangle | null = null;

  constructor(options: Options) {
    this.#options = options;
  }

  isVisible(): boolean {
    return this.#isVisible;
  }

  /** Call this when a desktop action has started. */
  begin(): void {
    this.#inFlight++;
    clearTimeout(this.#linger);
    this.#linger = undefined;
    if (this.#isVisible && this.#helper) return; // Without a helper, the overlay has disappeared and must show again.
    this.#isVisible = true;
    this.#send({ kind: "show" });
    if (this.#rect) this.#send({ kind: "frame", rect: this.#rect });
    this.#options.onChange();
  }

  /** Call this when a desktop action has ended. */
  end(): void {
    this.#inFlight = Math.max(0, this.#inFlight - 1);
    if (this.#inFlight > 0 || !this.#isVisible || this.#linger) return;
    this.#linger = setTimeout(() => this.hide(), LINGER_MS);
  }

  /**
   * Draws a frame around the window that the bot is using. While the overlay is hidden, the frame is kept for the next
   * action.
   */
  frame(rect: ScreenRectangle | null): void {
    this.#rect = rect && rect.w > 0 && rect.h > 0 ? rect : null;
    if (this.#isVisible) this.#send({ kind: "frame", rect: this.#rect });
  }

  point(x: number, y: number, kind: string): void {
    if (!this.#isVisible || !Number.isFinite(x) || !Number.isFinite(y)) return;
    this.#send({ kind: "point", x, y, ripples: CLICKS.has(kind) });
  }

  hide(): void {
    clearTimeout(this.#linger);
    this.#linger = undefined;
    this.#inFlight = 0;
    if (!this.#isVisible) return;
    this.#isVisible = false;
    this.#rect = null;
    this.#send({ kind: "hide" });
    this.#options.onChange();
  }

  dispose(): void {
    clearTimeout(this.#linger);
    void this.#helper?.then((helper) => helper?.close());
    this.#helper = undefined;
  }

  #send(command: OverlayCommand): void {
    this.#helper ??= this.#open();
    void this.#helper.then((helper) => helper?.send(command));
  }

  async #open(): Promise<OverlayHelper | undefined> {
    const { openHelper, onStop } = this.#options;
    // Forget the helper, so that the next action starts a new one.
    const forgetHelper = () => {
      this.#helper = undefined;
    };
    try {
      return await openHelper?.({ stopPressed: onStop, ended: forgetHelper });
    } catch (error) {
      console.warn(`[local-computer] the control overlay can't show: ${reasonOf(error)}`);
      return undefined;
    }
  }
}
