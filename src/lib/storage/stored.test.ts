// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { z } from "zod";
import { readStored, writeStored } from "./stored";
import { createStoredChoice } from "./stored-choice";
import { createStoredValue } from "./stored-value";

const size = z.object({ width: z.number() });

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
});

test.each([undefined, "", "{", "null", '{"width":"wide"}'])("%s in storage gives the fallback", (text) => {
  if (text !== undefined) localStorage.setItem("size", text);
  expect(readStored("size", size, { width: 1 })).toEqual({ width: 1 });
});

test("reads back a written value", () => {
  expect(writeStored("size", { width: 2 })).toBe(true);
  expect(readStored("size", size, { width: 1 })).toEqual({ width: 2 });
});

test("works without localStorage", () => {
  vi.stubGlobal("localStorage", undefined);
  expect(writeStored("size", { width: 2 })).toBe(false);
  expect(readStored("size", size, { width: 1 })).toEqual({ width: 1 });
});

test.each([
  { kind: "choice", stored: createStoredChoice("view", ["list", "grid"]), text: "grid", value: "grid" },
  { kind: "value", stored: createStoredValue("sizes", (value) => value as number[], []), text: "[2]", value: [2] },
])("a stored $kind follows other windows while it is watched", ({ stored, text, value }) => {
  const key = typeof value === "string" ? "view" : "sizes";
  const changeElsewhere = (changedKey: string | null) =>
    window.dispatchEvent(new StorageEvent("storage", { key: changedKey }));
  const changed = vi.fn();
  const stop = stored.watch(changed);
  localStorage.setItem(key, text);
  changeElsewhere("another key");
  expect(changed).not.toHaveBeenCalled();
  changeElsewhere(key);
  changeElsewhere(null); // the storage was cleared
  expect(changed).toHaveBeenCalledTimes(2);
  expect(stored.read()).toEqual(value);
  stop();
  changeElsewhere(key);
  expect(changed).toHaveBeenCalledTimes(2);
});
