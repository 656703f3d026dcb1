// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";

/** Loads the module as a new page does. */
async function startPage() {
  vi.resetModules();
  return import("./open-folder");
}

test("a design that freezes the app is not opened at every start", async () => {
  (await startPage()).setOpenFolder("/frozen");
  const second = await startPage();
  expect(second.hasCrashedRepeatedly()).toBe(false);
  second.showFolder("/frozen");
  expect(second.hasCrashedRepeatedly()).toBe(false);
  const third = await startPage();
  expect(third.hasCrashedRepeatedly()).toBe(true);

  // The page may freeze right after a click. If it does not, its design can be opened.
  vi.useFakeTimers();
  third.showFolder("/fine");
  dispatchEvent(new Event("pointerdown"));
  expect((await startPage()).hasCrashedRepeatedly()).toBe(true);
  vi.runAllTimers();
  expect((await startPage()).hasCrashedRepeatedly()).toBe(false);
});
