import { expect, test } from "vitest";
import { type NavHistory, pushNavEntry, stepNavHistory } from "./nav-history";

const historyOf = (...ids: readonly string[]) => ids.reduce(pushNavEntry, { entries: [], index: -1 } as NavHistory);

test("pushing an entry drops the forward history, and pushing the current entry changes nothing", () => {
  const back = stepNavHistory(historyOf("a", "b", "b", "c"), -1)?.history ?? historyOf();
  expect(pushNavEntry(back, "b")).toBe(back);
  expect(pushNavEntry(back, "")).toBe(back);
  expect(pushNavEntry(back, "d")).toEqual({ entries: ["a", "b", "d"], index: 2 });
});

test("keeps only the latest 50 entries", () => {
  const { entries, index } = historyOf(...Array.from({ length: 51 }, (_, number) => `b${number}`));
  expect([entries.length, entries[0], index]).toEqual([50, "b1", 49]);
});

test("skips entries that can no longer be opened, in both directions", () => {
  const canOpen = (id: string) => id !== "gone";
  const step = stepNavHistory(historyOf("gone", "a", "gone", "b"), -1, canOpen);
  expect(step?.id).toBe("a");
  expect(stepNavHistory(step?.history ?? historyOf(), 1, canOpen)?.id).toBe("b");
  expect(stepNavHistory(step?.history ?? historyOf(), -1, canOpen)).toBeNull();
});
