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

async function renderMascot(props: Partial<MascotProps>): Promise<void> {
  await act(async () => root.render(<Mascot color="green" {...props} />));
}

async function advanceTime(milliseconds: number): Promise<void> {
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
  await advanceTime(milliseconds);
  const count = changed.mock.calls.length;
  changed.mockRestore();
  return count;
}

test("a motion shows its state for a fixed time despite prop changes, then the mood returns", async () => {
  await renderMascot({ state: "proud", motion: "success", motionKey: 1 });
  expect(mascotState()).toBe("happy");
  await advanceTime(500);
  await renderMascot({ state: "proud", motion: "failure", motionKey: 2 });
  await advanceTime(1000);
  expect(mascotState()).toBe("sad");
  await renderMascot({ state: "proud" });
  expect(mascotState()).toBe("sad");
  await advanceTime(400);
  expect(mascotState()).toBe("proud");
  await renderMascot({ state: "proud", motion: "success", motionKey: 3, animated: false });
  expect(mascotState()).toBe("proud");
});

test("a spinning face is hidden while it is behind the body", async () => {
  await renderMascot({ motion: "arrive" });
  await advanceTime(450);
  expect(part("leftEye")?.getAttribute("opacity")).toBe("0");
  await advanceTime(500);
  expect(part("leftEye")?.getAttribute("opacity")).toBe("1");
});

test("a static mascot repaints only when its state changes", async () => {
  await renderMascot({ state: "idle", animated: false });
  const idle = face();
  expect(await countPaints(60_000)).toBe(0);
  await renderMascot({ state: "happy", animated: false });
  expect(face()).not.toBe(idle);
  expect(await countPaints(60_000)).toBe(0);
});

test("a calm mascot does not repaint between blinks", async () => {
  vi.spyOn(Math, "random").mockReturnValue(0); // The next blink follows after 6 s, and the next expression after 9 s.
  await renderMascot({ state: "idle", calm: true });
  await advanceTime(3000);
  expect(await countPaints(2900)).toBe(0);
  await advanceTime(220);
  expect(lids()).toBeLessThan(0.5);
  await advanceTime(400);
  expect(lids()).toBe(1);
  vi.restoreAllMocks();
});

test("with reduced motion, a mascot stands still, also while its bot goes from tool to tool", async () => {
  await renderMascot({ state: "celebrate", size: 120 });
  await advanceTime(1000);
  expect(part("confetti")?.childElementCount).toBe(16);
  document.documentElement.dataset.reducedMotion = "true";
  await advanceTime(100);
  expect(part("confetti")?.childElementCount).toBe(0);
  expect(await countPaints(10_000)).toBe(0);
  await renderMascot({ state: "thinking", size: 120 });
  const thinking = document.body.innerHTML;
  for (const state of ["working", "searching", "thinking"]) {
    await renderMascot({ state, size: 120 });
    await advanceTime(100);
    expect(document.body.innerHTML).toBe(thinking);
  }
});

test("unknown props fall back to an idle green cursor", async () => {
  await renderMascot({ color: "plaid", bodyId: "toString", state: "talking", motion: "moonwalk" });
  const shown = document.body.innerHTML;
  await renderMascot({ color: "green", bodyId: "cursor", state: "idle" });
  expect(document.body.innerHTML).toBe(shown);
});

test("turning animation off under the pointer resets the gaze", async () => {
  const eyeTransform = () => part("leftEye")?.getAttribute("transform");
  await renderMascot({ animated: false });
  const ahead = eyeTransform();
  await renderMascot({});
  const move = new PointerEvent("pointermove", { bubbles: true, clientX: 40, clientY: 40 });
  await act(async () => picture()?.dispatchEvent(move));
  await advanceTime(1000);
  expect(eyeTransform()).not.toBe(ahead);
  await renderMascot({ animated: false });
  expect(eyeTransform()).toBe(ahead);
});

test("while the user is away, a mascot moves only at work, in a call and to show a new state", async () => {
  await renderMascot({ state: "idle" });
  await advanceTime(70_000);
  expect(await countPaints(5000)).toBe(0);
  await renderMascot({ state: "listening", speaks: true, size: 240 });
  await advanceTime(5000);
  expect(await countPaints(5000)).toBeGreaterThan(0);
  await renderMascot({ state: "working" });
  await advanceTime(5000);
  expect(await countPaints(5000)).toBeGreaterThan(0);
  const working = face();
  await renderMascot({ state: "searching", calm: true }); // The default expression of an idle researcher.
  await advanceTime(30_000);
  expect(await countPaints(5000)).toBe(0);
  await renderMascot({ state: "curious" });
  await advanceTime(5000);
  expect(face()).not.toBe(working);
  await advanceTime(30_000); // one change of expression may still have been due
  expect(await countPaints(5000)).toBe(0);
  window.dispatchEvent(new Event("pointermove"));
  expect(await countPaints(5000)).toBeGreaterThan(0);
});
