import { readFileSync } from "node:fs";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { writeFileAtomically } from "@shared/files/atomic-write";
import type { AppWindow, Rectangle, WindowPlace } from "../host/app-window";
import type { Background } from "../host/browser";
import { backgroundOf, DEFAULT_SKIN, isKnownSkin } from "./skin-backgrounds";
import { defaultZoom, MOVE_DEBOUNCE_MS, parseWindowState, resolveWindowState, type WindowState } from "./window-state";

/** Persists the window's bounds and skin for the next start. */
export class WindowStateStore {
  readonly #file: string;
  #state: Partial<WindowState>;
  #timer: NodeJS.Timeout | undefined;
  /**
   * Restores the stored bounds when the window is first un-maximised. Set if the window opened maximised, because the
   * system then does not know them.
   */
  #restoreNormalBounds: (() => Promise<void>) | undefined;

  constructor(folder: string) {
    this.#file = join(folder, "window-state.json");
    this.#state = readState(this.#file);
  }

  get background(): Background {
    return backgroundOf(this.#state.skin);
  }

  get defaultZoom(): number {
    const { bounds, maximized, maximizedWidth } = this.#state;
    return defaultZoom((maximized ? maximizedWidth : bounds?.width) ?? 0);
  }

  /** Restores the window's stored bounds, fitted to the current screens. */
  async restore(window: Pick<AppWindow, "readPlace" | "workAreas" | "setState" | "moveTo">): Promise<void> {
    const [now, workAreas] = await Promise.all([window.readPlace(), window.workAreas()]);
    const bounds = resolveWindowState(this.#state.bounds, workAreas);
    const isMaximized = this.#state.maximized === true;
    this.#state = { ...this.#state, bounds, maximized: isMaximized };
    if (isMaximized) this.#restoreNormalBounds = () => window.moveTo(bounds);
    // The browser restores its window too, so the window is often already in the right state.
    if (isMaximized && now.state === "maximized") return;
    if (now.state !== "normal") await window.setState("normal");
    if (!isSame(bounds, now.bounds)) await window.moveTo(bounds);
    if (isMaximized) await window.setState("maximized");
  }

  /** Records a move or resize. Maximising leaves the stored normal bounds unchanged. */
  savePlace({ bounds, state }: WindowPlace): void {
    if (state === "maximized") this.#change({ maximized: true, maximizedWidth: bounds.width });
    if (state !== "normal") return;
    const restoreNormalBounds = this.#restoreNormalBounds;
    this.#restoreNormalBounds = undefined;
    if (restoreNormalBounds && bounds.width !== this.#state.bounds?.width) {
      restoreNormalBounds().catch(ignored("the window is closing"));
      this.#change({ maximized: false });
    } else this.#change({ maximized: false, bounds });
  }

  get skin(): string {
    return this.#state.skin ?? DEFAULT_SKIN;
  }

  /** Ignores unknown skins. */
  setSkin(skin: unknown): void {
    if (isKnownSkin(skin)) this.#change({ skin });
  }

  /** Writes a pending debounced change immediately. */
  writeWindowState(): void {
    if (!this.#timer) return;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    try {
      writeFileAtomically(this.#file, JSON.stringify(this.#state));
    } catch {
      // Ignore write errors: the next window just opens at the previously stored position.
    }
  }

  #change(change: Partial<WindowState>): void {
    this.#state = { ...this.#state, ...change };
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.writeWindowState(), MOVE_DEBOUNCE_MS);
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
