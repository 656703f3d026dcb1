import { expect, test, vi } from "vitest";
import { accessoryColor } from "./accessories/tones";
import { distanceTransform } from "./distance-transform";
import { createPlushAnimator, createStillFigure } from "./plush-animator";
import type { PlushLook } from "./plush-look";
import { pickReaction } from "./reactions";

const LOOK: PlushLook = {
  body: "circle",
  color: "green",
  prop: "magnifier",
  state: "idle",
  eyes: "glossy",
  seed: "b1",
  tracksPointer: true,
  isCalm: false,
  isStill: false,
};

/** Advances an animator frame by frame and returns the last figure. */
function playFrames(look: PlushLook, animator: ReturnType<typeof createPlushAnimator>, from: number, to: number) {
  const input = { gaze: [0, 0], hasPointer: false } as const;
  let figure = animator.advance(look, { ...input, now: from });
  for (let now = from; now <= to; now += 16) figure = animator.advance(look, { ...input, now });
  return figure;
}

test("the distance transform finds the nearest pixel outside the mask", () => {
  const [width, height] = [13, 9];
  const mask = Uint8Array.from({ length: width * height }, (_, index) =>
    index % 7 === 3 || index % width === 0 ? 0 : 1,
  );
  const pixelPosition = (index: number) => [index % width, Math.floor(index / width)] as const;
  const outside = [...mask.keys()].filter((index) => !mask[index]).map(pixelPosition);
  const expected = [...mask.keys()].map((index) => {
    const [x, y] = pixelPosition(index);
    return Math.min(...outside.map(([otherX, otherY]) => Math.hypot(x - otherX, y - otherY)));
  });
  for (const [index, distance] of distanceTransform(mask, width, height).entries()) {
    expect(distance).toBeCloseTo(expected[index] ?? Number.NaN);
  }
});

test.each([
  ["green", "scarf", "#E2606A"],
  ["green", "beanie", "#F0B440"],
  ["pink", "scarf", "#F0B440"],
  ["red", "scarf", "#2FA59A"],
  ["red", "cape", "#3B4A7C"],
  ["yellow", "scarf", "#2FA59A"],
  ["unknown", "scarf", "#E2606A"],
] as const)("a %s bot's %s stands out from its fur", (bot, accessory, color) => {
  expect(accessoryColor(bot, accessory)).toBe(color);
});

test("a searching mascot lifts its magnifier to the eye and lowers it afterwards", () => {
  const animator = createPlushAnimator(0, false);
  expect(playFrames(LOOK, animator, 0, 1000).raised).toBe(0);
  expect(playFrames({ ...LOOK, state: "searching" }, animator, 1000, 3000).raised).toBeGreaterThan(0.99);
  expect(playFrames(LOOK, animator, 3000, 5000).raised).toBeLessThan(0.01);
  expect(createStillFigure({ ...LOOK, state: "searching" }, false).raised).toBe(1);
});

test("the mouth opens with the voice and closes in silence", () => {
  const voice = { current: 0.6 };
  const animator = createPlushAnimator(0, false);
  const jaws = Array.from({ length: 40 }, (_, index) => {
    return playFrames({ ...LOOK, lipSync: voice }, animator, 50 * index, 50 * index + 48).speech?.jaw ?? 0;
  });
  expect(Math.max(...jaws)).toBeGreaterThan(0.5);
  voice.current = 0.02;
  expect(playFrames({ ...LOOK, lipSync: voice }, animator, 2000, 3000).speech?.jaw).toBeLessThan(0.01);
});

test("a bot mostly plays its favourite reaction, then its second", () => {
  const pickAt = (random: number) =>
    pickReaction(
      6 * 128 + 1,
      vi.fn(() => random),
    );
  expect([pickAt(0), pickAt(0.6), pickAt(0.7), pickAt(0.99)]).toEqual(["wiggle", "wiggle", "boing", "hop"]);
});
