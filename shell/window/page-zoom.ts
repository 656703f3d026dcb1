import { clamp } from "@shared/values/clamp";
import { defaultZoom } from "./window-state";

const MAX_STEPS = 3;
const STEP = 0.1;

/** The page's zoom: a base for the window's width, times the steps that the user has chosen since the start. */
export class PageZoom {
  #apply: ((factor: number) => void) | undefined;
  #base: number;
  #steps = 0;

  /** `base` is the zoom that the window opened with. */
  constructor(base: number) {
    this.#base = base;
  }

  /** Applies every later change, and the changes so far. */
  connect(apply: (factor: number) => void): void {
    this.#apply = apply;
    this.#update();
  }

  /** Call this on every resize. The zoom changes only with the base, so that dragging the edge does not flicker. */
  resized(width: number): void {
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
