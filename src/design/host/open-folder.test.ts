// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";

/** Loads the module as a new page does. */
async function startPage() {
  vi.resetModules();
  return import("./open-folder");
}

test("a design that freezes the app is not opened at every start", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  (await startPage()).setOpenFolder("/frozen");
  const second = await startPage();
  expect(second.hasCrashedRepeatedly()).toBe(false);
  second.showFolder("/frozen");
  expect(second.hasCrashedRepeatedly()).toBe(false);
  const third = await startPage();
  expect(third.hasCrashedRepeatedly()).toBe(true);

  // A page that responds for a while, or that closes normally, shows that its design can be opened.
  for (const proveHarmless of [() => vi.runAllTimers(), () => dispatchEvent(new Event("beforeunload"))]) {
    for (let start = 0; start < 2; start++) (await startPage()).showFolder("/fine");
    proveHarmless();
    expect((await startPage()).hasCrashedRepeatedly()).toBe(false);
  }
});
