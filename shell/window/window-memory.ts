import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { AppWindow, Rectangle, WindowPlace } from "../host/app-window";
import type { Ground } from "../host/browser";
import { writeWholeFile } from "../host/whole-file";
import { groundOf, isKnownSkin } from "./skin-grounds";
import { parseWindowState, resolveBounds, SETTLING_MS, usualZoom, type WindowState } from "./window-state";

/** Persists the window's bounds and skin for the next start. */
export class WindowMemory {
  readonly #file: string;
  #state: Partial<WindowState>;
  #timer: NodeJS.Timeout | undefined;
  /**
   * Restores the stored bounds on the first un-maximise; the system does not know them if the window opened maximised.
   */
  #giveBoundsBack: (() => Promise<void>) | undefined;

  constructor(folder: string) {
    this.#file = join(folder, "window-state.json");
    this.#state = readState(this.#file);
  }

  get ground(): Ground {
    return groundOf(this.#state.skin);
  }

  get usualZoom(): number {
    const { bounds, maximized, maximizedWidth } = this.#state;
    return usualZoom((maximized ? maximizedWidth : bounds?.width) ?? 0);
  }

  /** Restores the window's stored bounds, fitted to the current screens. */
  async restore(window: Pick<AppWindow, "place" | "workAreas" | "setState" | "moveTo">): Promise<void> {
    const [now, workAreas] = await Promise.all([window.place(), window.workAreas()]);
    const bounds = resolveBounds(this.#state.bounds, workAreas);
    const isMaximized = this.#state.maximized === true;
    this.#state = { ...this.#state, bounds, maximized: isMaximized };
    if (isMaximized) this.#giveBoundsBack = () => window.moveTo(bounds);
    // The browser restores its window too, so usually nothing needs to change.
    if (isMaximized && now.state === "maximized") return;
    if (now.state !== "normal") await window.setState("normal");
    if (!isSame(bounds, now.bounds)) await window.moveTo(bounds);
    if (isMaximized) await window.setState("maximized");
  }

  /** Records a move or resize. Maximising leaves the stored normal bounds unchanged. */
  moved({ bounds, state }: WindowPlace): void {
    if (state === "maximized") this.#change({ maximized: true, maximizedWidth: bounds.width });
    if (state !== "normal") return;
    const giveBoundsBack = this.#giveBoundsBack;
    this.#giveBoundsBack = undefined;
    if (giveBoundsBack && bounds.width !== this.#state.bounds?.width) {
      giveBoundsBack().catch(() => {}); // The window is closing.
      this.#change({ maximized: false });
    } else this.#change({ maximized: false, bounds });
  }

  /** Ignores unknown skins. */
  dressed(skin: unknown): void {
    if (isKnownSkin(skin)) this.#change({ skin });
  }

  /** Writes a pending debounced change immediately. */
  flush(): void {
    if (!this.#timer) return;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    try {
      writeWholeFile(this.#file, JSON.stringify(this.#state));
    } catch {
      // Ignore write errors: the next window just opens at the previously stored position.
    }
  }

  #change(change: Partial<WindowState>): void {
    this.#state = { ...this.#state, ...change };
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), SETTLING_MS);
  }
}

function readState(file: string): Partial<WindowState> {
  try {
    return parseWindowState(readFileSync(file, "utf8")) ?? {};
  } catch {
    return {};
  }
}

function isSame(a: Rectangle, b: Rectangle): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}
