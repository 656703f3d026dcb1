import { expect, test } from "vitest";
import { type NavHistory, pushNavEntry, stepNavHistory } from "./nav-history";

const opened = (...ids: readonly string[]) => ids.reduce(pushNavEntry, { entries: [], index: -1 } as NavHistory);

test("pushing an entry drops the forward history, and pushing the current entry changes nothing", () => {
  const back = stepNavHistory(opened("a", "b", "b", "c"), -1)?.history ?? opened();
  expect(pushNavEntry(back, "b")).toBe(back);
  expect(pushNavEntry(back, "")).toBe(back);
  expect(pushNavEntry(back, "d")).toEqual({ entries: ["a", "b", "d"], index: 2 });
});

test("keeps only the latest 50 entries", () => {
  const { entries, index } = opened(...Array.from({ length: 51 }, (_, number) => `b${number}`));
  expect([entries.length, entries[0], index]).toEqual([50, "b1", 49]);
});

test("skips entries that can no longer be opened, in both directions", () => {
  const canOpen = (id: string) => id !== "gone";
  const step = stepNavHistory(opened("gone", "a", "gone", "b"), -1, canOpen);
  expect(step?.id).toBe("a");
  expect(stepNavHistory(step?.history ?? opened(), 1, canOpen)?.id).toBe("b");
  expect(stepNavHistory(step?.history ?? opened(), -1, canOpen)).toBeNull();
});
