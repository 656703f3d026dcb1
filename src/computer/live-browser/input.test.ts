import { describe, expect, test } from "vitest";
import { mapFramePoint } from "../control/map-frame-point";
import { trackHeldInput } from "./held-input";
import { type BrowserInputEvent, textInputEvents } from "./input-event";
import { createBrowserInputQueue } from "./input-queue";

const at = { x: 1, y: 2, modifiers: 0 };
const press: BrowserInputEvent = { type: "input_mouse", eventType: "mousePressed", button: "left", ...at };
const lift: BrowserInputEvent = { ...press, eventType: "mouseReleased" };
const move = (x: number, modifiers = 0): BrowserInputEvent => ({ ...press, eventType: "mouseMoved", x, modifiers });
const wheel = (deltaY: number): BrowserInputEvent => ({
  type: "input_mouse",
  eventType: "mouseWheel",
  deltaX: 0,
  deltaY,
  ...at,
});
const key = (eventType: "keyDown" | "keyUp", letter: string): BrowserInputEvent => ({
  type: "input_keyboard",
  eventType,
  key: letter,
  code: `Key${letter}`,
  windowsVirtualKeyCode: 0,
  modifiers: 8,
  ...(eventType === "keyDown" && { text: letter }),
});

/** A 1600 × 900 page whose 800 × 450 picture is shown in a square box, with bars above and below. */
const SHOWN = {
  box: { left: 10, top: 20, width: 400, height: 400 },
  picture: { width: 800, height: 450 },
};

test.each([
  { pointer: [10, 107.5], point: [0, 0] },
  { pointer: [210, 220], point: [800, 450] },
  { pointer: [210, 100], point: undefined },
  { pointer: [410, 220], point: undefined },
  { pointer: [500, 500], isClamped: true, point: [1599, 899] },
  { pointer: [Number.NaN, 220], isClamped: true, point: undefined },
])("the pointer at $pointer is at $point of the remote page", ({ pointer: [x = 0, y = 0], isClamped, point }) => {
  const mapped = mapFramePoint(SHOWN, { width: 1600, height: 900 }, { x, y }, isClamped);
  expect(mapped && [mapped.x, mapped.y]).toEqual(point);
});

test("everything held is released in reverse order, at the pointer's last position", () => {
  const sent: BrowserInputEvent[] = [];
  const held = trackHeldInput((event) => sent.push(event));
  for (const event of [key("keyDown", "A"), key("keyDown", "B"), key("keyUp", "A"), press, move(9)]) held.send(event);
  sent.length = 0;
  held.release();
  held.release();
  const { text: _, ...keyB } = { ...key("keyDown", "B"), text: "" };
  expect(sent).toEqual([
    { ...lift, x: 9 },
    { ...keyB, eventType: "keyUp", modifiers: 0 },
  ]);
});

test("a long pasted text arrives whole, in events of at most 4,096 characters", () => {
  const text = `${"a".repeat(4095)}😀${"b\n".repeat(3000)}`;
  const parts = textInputEvents(text).map((event) => ("text" in event && event.text) || "");
  expect(parts.join("")).toBe(text);
  expect(parts.map(({ length }) => length)).toEqual([4095, 4096, 1906]);
});

describe("the input queue", () => {
  /** A queue whose connection delivers an event only when told to. */
  function openQueue() {
    const sent: BrowserInputEvent[] = [];
    const errors: string[] = [];
    const pending: { resolve: () => void; reject: (error: Error) => void }[] = [];
    const queue = createBrowserInputQueue(
      (event) => {
        sent.push(event);
        return new Promise<void>((resolve, reject) => pending.push({ resolve, reject }));
      },
      (error) => errors.push(String(error)),
    );
    const deliverAll = async () => {
      const drained = queue.drain();
      let isDone = false;
      void drained.then(() => {
        isDone = true;
      });
      while (!isDone) {
        pending.shift()?.resolve();
        await new Promise((resolve) => setTimeout(resolve));
      }
    };
    return { queue, sent, errors, pending, deliverAll };
  }

  test("merges motion over a stalled link and keeps the order of everything else", async () => {
    const { queue, sent, errors, deliverAll } = openQueue();
    queue.enqueue(press);
    for (let x = 0; x < 1000; x++) queue.enqueue(move(x));
    queue.enqueue(key("keyDown", "A"));
    queue.enqueue(wheel(6000));
    queue.enqueue(wheel(6000));
    queue.enqueue(lift);
    expect(sent).toEqual([press]);
    await deliverAll();
    expect(sent).toEqual([press, key("keyDown", "A"), lift]); // Draining drops the moves.
    expect(errors).toEqual([]);

    queue.enqueue(press);
    queue.enqueue(move(1));
    queue.enqueue(move(2));
    queue.enqueue(wheel(6000));
    queue.enqueue(wheel(6000));
    for (let nth = 0; nth < 30; nth++) queue.enqueue(key("keyUp", "A"));
    queue.enqueue(key("keyUp", "B")); // replaces the pointer's move
    const before = sent.length;
    await deliverAll();
    expect(sent.slice(before)).toHaveLength(31);
    expect(sent.at(-1)).toEqual(key("keyUp", "B"));
  });

  test("stops when clicks and keys pile up, and then lets only releases through", async () => {
    const { queue, sent, errors, deliverAll } = openQueue();
    for (let nth = 0; nth < 33; nth++) queue.enqueue(nth % 2 ? key("keyDown", "A") : key("keyUp", "A"));
    expect(errors).toEqual([]);
    queue.enqueue(press);
    expect(errors).toEqual([expect.stringContaining("the connection is too slow")]);
    queue.enqueue(press);
    queue.enqueue(lift);
    await deliverAll();
    expect(sent.every(({ eventType }) => eventType === "keyUp" || eventType === "mouseReleased")).toBe(true);
    expect(sent.at(-1)).toEqual(lift);
    expect(errors).toHaveLength(1);
    queue.clear();
    expect(queue.isStopped()).toBe(false);
  });

  test("a failed event stops it, unless it was cleared meanwhile", async () => {
    const { queue, sent, errors, pending } = openQueue();
    queue.enqueue(press);
    queue.clear();
    pending.shift()?.reject(new Error("late"));
    await queue.drain();
    expect(errors).toEqual([]);
    queue.enqueue(press);
    queue.enqueue(press);
    pending.shift()?.reject(new Error("refused"));
    await queue.drain();
    expect(errors).toEqual(["Error: refused"]);
    expect(sent).toHaveLength(2);
  });
});
