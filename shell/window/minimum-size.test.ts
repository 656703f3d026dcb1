import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { enforceMinimumSize } from "./minimum-size";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("a window that is resized too small is enlarged again, unless the window manager overrides that", async () => {
  const moveTo = vi.fn(async () => {});
  const moved = enforceMinimumSize({ workAreas: async () => [{ x: 0, y: 0, width: 1600, height: 1000 }], moveTo });
  const resizeTo = async (...widths: number[]) => {
    for (const width of widths) moved({ bounds: { x: 50, y: 50, width, height: 700 }, state: "normal" });
    await vi.advanceTimersByTimeAsync(400);
    return moveTo.mock.calls.length;
  };
  expect(await resizeTo(500, 900)).toBe(0);
  expect(await resizeTo(500)).toBe(1);
  expect(moveTo).toHaveBeenCalledWith({ x: 50, y: 50, width: 840, height: 700 });
  expect(await resizeTo(840, 500)).toBe(1);
  await resizeTo(840);
  expect(await resizeTo(500)).toBe(2);
});
