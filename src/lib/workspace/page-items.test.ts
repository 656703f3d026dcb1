import "fake-indexeddb/auto";
import { expect, test } from "vitest";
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
