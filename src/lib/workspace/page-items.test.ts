import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { readPageItems, storePageItems } from "./page-items";

test("a copy of a page does not overwrite what the user has entered in another one since", async () => {
  const save = async (answer: string | undefined, loadedAt: number, usedAt: number) => {
    await storePageItems("page", new Map([["answer", answer]]), { loadedAt, usedAt });
    return (await readPageItems("page")).answer;
  };
  expect(await save("", 1, 0)).toBe("");
  expect(await save("Basel", 2, 3)).toBe("Basel");
  expect(await save("", 1, 0)).toBe("Basel");
  expect(await save("Basel!", 4, 0)).toBe("Basel!");
  expect(await save("Bern", 2, 3)).toBe("Bern"); // typed before the other copy was loaded, and saved later
  expect(await save(undefined, 4, 5)).toBeUndefined();
  expect(await save("Bern", 2, 3)).toBeUndefined();
});

test("a page that saves faster than its items can be written does not hold up the other pages", async () => {
  const openDatabase = vi.spyOn(indexedDB, "open");
  const saves = Array.from({ length: 500 }, (_, frame) =>
    storePageItems("game", new Map([[`level ${frame % 2}`, String(frame)]]), { loadedAt: 1, usedAt: 0 }),
  );
  await Promise.all(saves);
  expect(await readPageItems("game")).toEqual({ "level 0": "498", "level 1": "499" });
  expect(openDatabase.mock.calls.length).toBeLessThan(5);
});
