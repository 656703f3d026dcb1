import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { MascotState } from "../states";
import { createPlushRenderer } from "./plush-renderer";

const fur = vi.hoisted(() => ({ isBaked: true }));
vi.mock("./baked-bodies", () => ({ bakedBody: () => (fur.isBaked ? {} : undefined) }));
vi.mock("./body-geometry", () => ({ bodyGeometry: () => ({ box: { centreX: 0, y0: 0, width: 100, height: 100 } }) }));
vi.mock("./draw-figure", () => ({ drawFigure() {} }));

beforeEach(() => {
  vi.stubGlobal(
    "Path2D",
    class {
      roundRect() {}
    },
  );
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/** Draws a large mascot on a canvas that ignores everything. */
function showMascot(state: MascotState) {
  const context: object = new Proxy({}, { get: () => () => {}, set: () => true });
  const canvas = { width: 0, height: 0, getContext: () => context } as unknown as HTMLCanvasElement;
  const look = { body: "circle", color: "green", prop: "none", eyes: "glossy", seed: "b1", state } as const;
  const renderer = createPlushRenderer(canvas, 200, { ...look, tracksPointer: true, isCalm: false, isStill: false });
  let now = performance.now();
  return {
    /** Draws every frame until the mascot can rest. Returns whether it did within that time. */
    restsWithin(ms: number, isAway: boolean): boolean {
      for (const end = now + ms; now < end; now += 16) {
        renderer.draw(now, { isAway, isReducedMotion: false, ink: "" });
        if (renderer.canRest(now)) return true;
      }
      return false;
    },
  };
}

test.each(["excited", "laughing", "celebrate"] as const)(
  "a large mascot in the state %s rests while the user is away",
  (state) => {
    const mascot = showMascot(state);
    mascot.restsWithin(2000, false);
    expect(mascot.restsWithin(10_000, true)).toBe(true);
  },
);

test("a mascot does not rest before it has its fur", () => {
  fur.isBaked = false;
  const mascot = showMascot("idle");
  expect(mascot.restsWithin(10_000, true)).toBe(false);
  fur.isBaked = true;
  expect(mascot.restsWithin(1000, true)).toBe(true);
});
