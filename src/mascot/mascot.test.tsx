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

async function draw(props: Partial<MascotProps>): Promise<void> {
  await act(async () => root.render(<Mascot color="green" {...props} />));
}

async function pass(milliseconds: number): Promise<void> {
  await act(async () => vi.advanceTimersByTimeAsync(milliseconds));
}

const picture = () => document.querySelector("svg");
const part = (name: string) => document.querySelector(`[data-part="${name}"]`);
const state = () => picture()?.dataset.state;
const face = () => part("leftEye")?.getAttribute("d");
const lids = () =>
  Number(
    part("leftEye")
      ?.getAttribute("transform")
      ?.match(/scale\(\S+ (\S+)\)/)?.[1],
  );

/** How often anything in the picture is drawn within a time. */
async function drawings(milliseconds: number): Promise<number> {
  const changed = vi.spyOn(Element.prototype, "setAttribute");
  await pass(milliseconds);
  const count = changed.mock.calls.length;
  changed.mockRestore();
  return count;
}

test("a motion shows its state for a moment of its own, whatever else changes, and then the mood comes back", async () => {
  await draw({ state: "proud", motion: "success", motionKey: 1 });
  expect(state()).toBe("happy");
  await pass(500);
  await draw({ state: "proud", motion: "failure", motionKey: 2 });
  await pass(1000);
  expect(state()).toBe("sad");
  await draw({ state: "proud" });
  expect(state()).toBe("sad");
  await pass(400);
  expect(state()).toBe("proud");
  await draw({ state: "proud", motion: "success", motionKey: 3, animated: false });
  expect(state()).toBe("proud");
});

test("a face that turns around its body is hidden behind it for a while", async () => {
  await draw({ motion: "arrive" });
  await pass(450);
  expect(part("leftEye")?.getAttribute("opacity")).toBe("0");
  await pass(500);
  expect(part("leftEye")?.getAttribute("opacity")).toBe("1");
});

test("a still mascot changes with its state and is otherwise never drawn again", async () => {
  await draw({ state: "idle", animated: false });
  const idle = face();
  expect(await drawings(60_000)).toBe(0);
  await draw({ state: "happy", animated: false });
  expect(face()).not.toBe(idle);
  expect(await drawings(60_000)).toBe(0);
});

test("a calm mascot rests between its blinks", async () => {
  vi.spyOn(Math, "random").mockReturnValue(0); // the next blink comes after 6 s, the next expression after 9 s
  await draw({ state: "idle", calm: true });
  await pass(3000);
  expect(await drawings(2900)).toBe(0);
  await pass(220);
  expect(lids()).toBeLessThan(0.5);
  await pass(400);
  expect(lids()).toBe(1);
  vi.restoreAllMocks();
});

test("with reduced motion the body stands still, also once it is asked for, while the face lives on", async () => {
  await draw({ state: "celebrate", size: 120 });
  await pass(1000);
  expect(part("body")?.getAttribute("transform")).not.toBe("");
  expect(part("confetti")?.childElementCount).toBe(16);
  document.documentElement.dataset.reducedMotion = "true";
  await pass(100);
  expect(part("body")?.getAttribute("transform")).toBe("");
  expect(part("confetti")?.childElementCount).toBe(0);
  const before = face();
  await pass(4000);
  expect(face()).not.toBe(before);
});

test("what is unknown falls back to a green cursor at rest", async () => {
  await draw({ color: "plaid", bodyId: "toString", state: "talking", motion: "moonwalk" });
  const shown = document.body.innerHTML;
  await draw({ color: "green", bodyId: "cursor", state: "idle" });
  expect(document.body.innerHTML).toBe(shown);
});

test("a face that comes to rest under the pointer looks ahead again", async () => {
  const place = () => part("leftEye")?.getAttribute("transform");
  await draw({ animated: false });
  const ahead = place();
  await draw({});
  const move = new PointerEvent("pointermove", { bubbles: true, clientX: 40, clientY: 40 });
  await act(async () => picture()?.dispatchEvent(move));
  await pass(1000);
  expect(place()).not.toBe(ahead);
  await draw({ animated: false });
  expect(place()).toBe(ahead);
});
