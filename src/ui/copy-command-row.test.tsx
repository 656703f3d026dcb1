// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { CopyCommandRow } from "./copy-command-row";
import { button, click, renderPage } from "./test-page";

let page: Awaited<ReturnType<typeof renderPage>>;
afterEach(async () => {
  await page.unmount();
  vi.useRealTimers();
});

const showsTick = () => document.querySelector(".lucide-check") !== null;
const advanceTime = (ms: number) => act(async () => void vi.advanceTimersByTime(ms));

test("shows the tick for 1.2 s after the last copy, and not after a failed copy", async () => {
  vi.useFakeTimers();
  const write = vi.spyOn(navigator.clipboard, "writeText").mockRejectedValueOnce(new Error("refused"));
  page = await renderPage(<CopyCommandRow command="npm start" />);
  await click(button("Copy command"));
  expect(showsTick()).toBe(false);
  write.mockResolvedValue();
  await click(button("Copy command"));
  await advanceTime(1000);
  await click(button("Copy command"));
  await advanceTime(1000);
  expect(showsTick()).toBe(true);
  await advanceTime(200);
  expect(showsTick()).toBe(false);
  expect(write).toHaveBeenLastCalledWith("npm start");
});
