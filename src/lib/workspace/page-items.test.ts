import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { readPageItems, storePageItems } from "./page-items";

test("an unused copy of a page does not overwrite what the user has entered in the other one", async () => {
  const save = (answer: string, usedAt: number) => storePageItems("page", new Map([["answer", answer]]), usedAt);
  await save("", 1);
  await save("Basel", 3);
  await save("", 1);
  await save("", 2); // loaded before the other copy was used
  expect(await readPageItems("page")).toEqual({ answer: "Basel" });
  await save("Bern", 4);
  await storePageItems("page", new Map([["answer", undefined]]), 3);
  expect(await readPageItems("page")).toEqual({ answer: "Bern" });
  await storePageItems("page", new Map([["answer", undefined]]), 4);
  expect(await readPageItems("page")).toEqual({});
});

test("a page that saves faster than its items can be written does not hold up the other pages", async () => {
  const openDatabase = vi.spyOn(indexedDB, "open");
  const saves = Array.from({ length: 500 }, (_, frame) =>
    storePageItems("game", new Map([[`level ${frame % 2}`, String(frame)]]), 1),
  );
  await Promise.all(saves);
  expect(await readPageItems("game")).toEqual({ "level 0": "498", "level 1": "499" });
  expect(openDatabase.mock.calls.length).toBeLessThan(5);
});
