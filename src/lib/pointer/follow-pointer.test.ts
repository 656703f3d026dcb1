// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { followPointer } from "./follow-pointer";

function send(type: string, init: PointerEventInit = {}): void {
  dispatchEvent(new PointerEvent(type, { pointerId: 1, buttons: 1, ...init }));
}

test.each([
  { how: "a release", end: () => send("pointerup", { buttons: 0 }), isReleased: true },
  { how: "a release outside the window", end: () => send("pointermove", { buttons: 0 }), isReleased: false },
  { how: "a scroll", end: () => send("pointercancel"), isReleased: false },
  { how: "the pressed element's removal", end: () => send("lostpointercapture"), isReleased: false },
  { how: "another window", end: () => dispatchEvent(new Event("blur")), isReleased: false },
])("follows only the pressed pointer, until $how", ({ end, isReleased }) => {
  const log: unknown[] = [];
  followPointer(1, {
    onMove: ({ clientX }) => log.push(clientX),
    onEnd: (released) => log.push(released !== undefined),
  });
  send("pointermove", { clientX: 10 });
  send("pointermove", { clientX: 90, pointerId: 2 });
  send("pointerup", { pointerId: 2 });
  end();
  send("pointermove", { clientX: 20 });
  send("pointerup");
  expect(log).toEqual([10, isReleased]);
});
