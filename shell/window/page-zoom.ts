import { clamp } from "@shared/values/clamp";
import { defaultZoom } from "./window-state";

const MAX_STEPS = 3;
const STEP = 0.1;

/** Controls the page's zoom: a base factor that depends on the window's width, multiplied by the user's zoom steps. */
export class PageZoom {
  #apply: ((factor: number) => void) | undefined;
  #base: number;
  #steps = 0;

  /** `base` is the zoom factor with which the window was opened. */
  constructor(base: number) {
    this.#base = base;
  }

  /** Sets the function that applies the zoom, and applies the current zoom. */
  connect(apply: (factor: number) => void): void {
    this.#apply = apply;
    this.#update();
  }

  /**
   * Call this on every resize. The zoom only changes between a few base factors, so that it does not flicker while the
   * user drags the edge.
   */
  handleResize(width: number): void {
    const base = defaultZoom(width);
    if (base === this.#base) return;
    this.#base = base;
    this.#update();
  }

  zoomIn(): void {
    this.#stepTo(this.#steps + 1);
  }

  zoomOut(): void {
    this.#stepTo(this.#steps - 1);
  }

  reset(): void {
    this.#stepTo(0);
  }

  #stepTo(steps: number): void {
    this.#steps = clamp(steps, -MAX_STEPS, MAX_STEPS);
    this.#update();
  }

  #update(): void {
    this.#apply?.(this.#base * (1 + STEP * this.#steps));
  }
}
