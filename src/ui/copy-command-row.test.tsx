// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { CopyCommandRow } from "./copy-command-row";
import { button, click, drawPage } from "./drawn-page";

let page: Awaited<ReturnType<typeof drawPage>>;
afterEach(async () => {
  await page.leave();
  vi.useRealTimers();
});

const showsTick = () => document.querySelector(".lucide-check") !== null;
const wait = (ms: number) => act(async () => void vi.advanceTimersByTime(ms));

test("the tick stays until 1.2 s after the last copy, and a refused copy shows none", async () => {
  vi.useFakeTimers();
  const write = vi.spyOn(navigator.clipboard, "writeText").mockRejectedValueOnce(new Error("refused"));
  page = await drawPage(<CopyCommandRow command="npm start" />);
  await click(button("Copy command"));
  expect(showsTick()).toBe(false);
  write.mockResolvedValue();
  await click(button("Copy command"));
  await wait(1000);
  await click(button("Copy command"));
  await wait(1000);
  expect(showsTick()).toBe(true);
  await wait(200);
  expect(showsTick()).toBe(false);
  expect(write).toHaveBeenLastCalledWith("npm start");
});
