// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { onFirstClick } from "./on-first-click";

const tap = (x: number, at: number) => {
  const press = new PointerEvent("pointerdown", { pointerType: "touch", clientX: x });
  Object.defineProperty(press, "timeStamp", { value: at });
  dispatchEvent(press);
};

// Phones report a click count of 1 for each tap.
test.each([
  { second: "a double tap's second tap", x: 110, at: 1200, detail: 1, isHandled: false },
  { second: "a later tap", x: 110, at: 1600, detail: 1, isHandled: true },
  { second: "a tap elsewhere", x: 190, at: 1200, detail: 1, isHandled: true },
  { second: "a screen reader's click", x: 110, at: 1200, detail: 0, isHandled: true },
  { second: "a double click's second click", x: 190, at: 1200, detail: 2, isHandled: false },
])("$second is handled: $isHandled", ({ x, at, detail, isHandled }) => {
  let clicks = 0;
  const onClick = onFirstClick(() => clicks++);
  tap(100, 1000);
  tap(x, at);
  onClick({ detail });
  expect(clicks === 1).toBe(isHandled);
});
