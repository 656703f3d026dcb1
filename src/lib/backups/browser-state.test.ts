// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { restoreBrowserState, snapshotBrowserState } from "./browser-state";

const BEFORE = { "vym-drafts": "{}", "vym-skin": "dusk" };

beforeEach(() => {
  localStorage.clear();
  for (const [key, value] of Object.entries({ ...BEFORE, other: "kept" })) localStorage.setItem(key, value);
});

test("a restore replaces the backed-up keys and no others", () => {
  restoreBrowserState({ "vym-skin": "linen" });
  expect(snapshotBrowserState()).toEqual({ "vym-skin": "linen" });
  expect(localStorage.getItem("other")).toBe("kept");
});

test.each([[null], [[]], [{ other: "x" }], [{ "vym-skin": 1 }]])("%j is rejected", (state) => {
  expect(() => restoreBrowserState(state)).toThrow("Invalid backup browser state");
  expect(snapshotBrowserState()).toEqual(BEFORE);
});

test("a failed write puts the earlier values back", () => {
  const storage = {
    getItem: (key) => localStorage.getItem(key),
    removeItem: (key) => localStorage.removeItem(key),
    setItem(key, value) {
      if (value === "too big") throw new Error("Storage is full");
      localStorage.setItem(key, value);
    },
  } as Storage;
  expect(() => restoreBrowserState({ "vym-draft-send-ids": "[]", "vym-skin": "too big" }, storage)).toThrow("is full");
  expect(snapshotBrowserState()).toEqual(BEFORE);
});
