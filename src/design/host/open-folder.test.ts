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

  // A page that responds to the user, or closes normally, shows that its design can be opened.
  third.showFolder("/fine");
  dispatchEvent(new Event("pointerdown"));
  expect((await startPage()).hasCrashedRepeatedly()).toBe(false);
});
