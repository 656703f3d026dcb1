// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { z } from "zod";
import { readStored, writeStored } from "./stored";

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
