// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Mascot, type MascotProps } from "./mascot";

let root: Root;
beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  vi.useFakeTimers();
  root = createRoot(document.body);
});
afterEach(async () => {
  await act(async () => root.unmount());
  vi.useRealTimers();
  delete document.documentElement.dataset.reducedMotion;
});

async function render(props: Partial<MascotProps>): Promise<void> {
  await act(async () => root.render(<Mascot color="green" {...props} />));
}

async function advance(milliseconds: number): Promise<void> {
  await act(async () => vi.advanceTimersByTimeAsync(milliseconds));
}

const picture = () => document.querySelector("svg");
const part = (name: string) => document.querySelector(`[data-part="${name}"]`);
const mascotState = () => picture()?.dataset.state;
const face = () => part("leftEye")?.getAttribute("d");
const lids = () =>
  Number(
    part("leftEye")
      ?.getAttribute("transform")
      ?.match(/scale\(\S+ (\S+)\)/)?.[1],
  );

/** Advances the clock and returns how many SVG attributes were written meanwhile. */
async function countPaints(milliseconds: number): Promise<number> {
  const changed = vi.spyOn(Element.prototype, "setAttribute");
  await advance(milliseconds);
  const count = changed.mock.calls.length;
  changed.mockRestore();
  return count;
}

test("a motion shows its state for a fixed time despite prop changes, then the mood returns", async () => {
  await render({ state: "proud", motion: "success", motionKey: 1 });
  expect(mascotState()).toBe("happy");
  await advance(500);
  await render({ state: "proud", motion: "failure", motionKey: 2 });
  await advance(1000);
  expect(mascotState()).toBe("sad");
  await render({ state: "proud" });
  expect(mascotState()).toBe("sad");
  await advance(400);
  expect(mascotState()).toBe("proud");
  await render({ state: "proud", motion: "success", motionKey: 3, animated: false });
  expect(mascotState()).toBe("proud");
});

test("a spinning face is hidden while it is behind the body", async () => {
  await render({ motion: "arrive" });
  await advance(450);
  expect(part("leftEye")?.getAttribute("opacity")).toBe("0");
  await advance(500);
  expect(part("leftEye")?.getAttribute("opacity")).toBe("1");
});

test("a static mascot repaints only when its state changes", async () => {
  await render({ state: "idle", animated: false });
  const idle = face();
  expect(await countPaints(60_000)).toBe(0);
  await render({ state: "happy", animated: false });
  expect(face()).not.toBe(idle);
  expect(await countPaints(60_000)).toBe(0);
});

test("a calm mascot does not repaint between blinks", async () => {
  vi.spyOn(Math, "random").mockReturnValue(0); // The next blink follows after 6 s, and the next expression after 9 s.
  await render({ state: "idle", calm: true });
  await advance(3000);
  expect(await countPaints(2900)).toBe(0);
  await advance(220);
  expect(lids()).toBeLessThan(0.5);
  await advance(400);
  expect(lids()).toBe(1);
  vi.restoreAllMocks();
});

test("with reduced motion, a mascot stands still, also while its bot goes from tool to tool", async () => {
  await render({ state: "celebrate", size: 120 });
  await advance(1000);
  expect(part("confetti")?.childElementCount).toBe(16);
  document.documentElement.dataset.reducedMotion = "true";
  await advance(100);
  expect(part("confetti")?.childElementCount).toBe(0);
  expect(await countPaints(10_000)).toBe(0);
  await render({ state: "thinking", size: 120 });
  const thinking = document.body.innerHTML;
  for (const state of ["working", "searching", "thinking"]) {
    await render({ state, size: 120 });
    await advance(100);
    expect(document.body.innerHTML).toBe(thinking);
  }
});

test("unknown props fall back to an idle green cursor", async () => {
  await render({ color: "plaid", bodyId: "toString", state: "talking", motion: "moonwalk" });
  const shown = document.body.innerHTML;
  await render({ color: "green", bodyId: "cursor", state: "idle" });
  expect(document.body.innerHTML).toBe(shown);
});

test("turning animation off under the pointer resets the gaze", async () => {
  const eyeTransform = () => part("leftEye")?.getAttribute("transform");
  await render({ animated: false });
  const ahead = eyeTransform();
  await render({});
  const move = new PointerEvent("pointermove", { bubbles: true, clientX: 40, clientY: 40 });
  await act(async () => picture()?.dispatchEvent(move));
  await advance(1000);
  expect(eyeTransform()).not.toBe(ahead);
  await render({ animated: false });
  expect(eyeTransform()).toBe(ahead);
});

test("while the user is away, a mascot moves only at work, in a call and to show a new state", async () => {
  await render({ state: "idle" });
  await advance(70_000);
  expect(await countPaints(5000)).toBe(0);
  await render({ state: "listening", speaks: true, size: 240 });
  await advance(5000);
  expect(await countPaints(5000)).toBeGreaterThan(0);
  await render({ state: "working" });
  await advance(5000);
  expect(await countPaints(5000)).toBeGreaterThan(0);
  const working = face();
  await render({ state: "curious" });
  await advance(5000);
  expect(face()).not.toBe(working);
  await advance(30_000); // one change of expression may still have been due
  expect(await countPaints(5000)).toBe(0);
  window.dispatchEvent(new Event("pointermove"));
  expect(await countPaints(5000)).toBeGreaterThan(0);
});
