// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { followPointer } from "./follow-pointer";

function dispatchPointerEvent(type: string, init: PointerEventInit = {}): void {
  dispatchEvent(new PointerEvent(type, { pointerId: 1, buttons: 1, ...init }));
}

test.each([
  { how: "a release", end: () => dispatchPointerEvent("pointerup", { buttons: 0 }), isReleased: true },
  {
    how: "a release outside the window",
    end: () => dispatchPointerEvent("pointermove", { buttons: 0 }),
    isReleased: false,
  },
  { how: "a scroll", end: () => dispatchPointerEvent("pointercancel"), isReleased: false },
  { how: "the pressed element's removal", end: () => dispatchPointerEvent("lostpointercapture"), isReleased: false },
  { how: "another window", end: () => dispatchEvent(new Event("blur")), isReleased: false },
])("follows only the pressed pointer, until $how", ({ end, isReleased }) => {
  const log: unknown[] = [];
  followPointer(1, {
    onMove: ({ clientX }) => log.push(clientX),
    onEnd: (released) => log.push(released !== undefined),
  });
  dispatchPointerEvent("pointermove", { clientX: 10 });
  dispatchPointerEvent("pointermove", { clientX: 90, pointerId: 2 });
  dispatchPointerEvent("pointerup", { pointerId: 2 });
  end();
  dispatchPointerEvent("pointermove", { clientX: 20 });
  dispatchPointerEvent("pointerup");
  expect(log).toEqual([10, isReleased]);
});
