// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { button, renderPage } from "./test-page";
import { useLongPress } from "./use-long-press";

let page: Awaited<ReturnType<typeof renderPage>>;
const onPress = vi.fn();
const onClick = vi.fn();

function Row() {
  const { consumedClick, handlers } = useLongPress(onPress);
  return (
    <button type="button" {...handlers} onClick={() => consumedClick() || onClick()}>
      Row
    </button>
  );
}

beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  page = await renderPage(<Row />);
});
afterEach(async () => {
  await page.unmount();
  vi.useRealTimers();
});

async function dispatchPointerEvent(type: string, pointerType = "touch", clientX = 0) {
  const details = { bubbles: true, cancelable: true, pointerType, clientX };
  await act(async () => {
    button("Row").dispatchEvent(new PointerEvent(type, details));
  });
}

const advanceTime = (ms: number) => act(async () => void vi.advanceTimersByTime(ms));

test("a long press fires once and suppresses the context menu and click that follow", async () => {
  await dispatchPointerEvent("pointerdown");
  await advanceTime(450);
  await dispatchPointerEvent("contextmenu");
  await dispatchPointerEvent("pointerup");
  await dispatchPointerEvent("click");
  expect([onPress.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 0]);
  await dispatchPointerEvent("pointerdown");
  await dispatchPointerEvent("pointerup");
  await dispatchPointerEvent("click");
  expect([onPress.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 1]);
});

test.each([
  ["moving 10 px is still a long press", "touch", 10, 1],
  ["moving 11 px cancels it", "touch", 11, 0],
  ["a mouse never triggers a long press", "mouse", 0, 0],
])("%s", async (_, pointerType, distance, calls) => {
  await dispatchPointerEvent("pointerdown", pointerType);
  await dispatchPointerEvent("pointermove", pointerType, distance);
  await advanceTime(1000);
  expect(onPress).toHaveBeenCalledTimes(calls);
});

test("a right click fires the callback", async () => {
  await dispatchPointerEvent("pointerdown", "mouse");
  await dispatchPointerEvent("contextmenu", "mouse");
  expect(onPress).toHaveBeenCalledOnce();
});
