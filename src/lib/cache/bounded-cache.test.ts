import { expect, test } from "vitest";
import { createBoundedCache } from "./bounded-cache";

test("evicts the least recently used entry when the count or weight limit is exceeded", () => {
  const cache = createBoundedCache<string>({ entries: 3, totalWeight: 10, weight: ({ length }) => length });
  cache.set("a", "1");
  cache.set("b", "1");
  cache.set("c", "1");
  cache.get("a");
  cache.set("d", "1");
  expect(["a", "b", "c", "d"].map(cache.get)).toEqual(["1", undefined, "1", "1"]);
  cache.set("c", "123456789");
  expect(["a", "c", "d"].map(cache.get)).toEqual([undefined, "123456789", "1"]);
  cache.set("e", "12345678901");
  expect(["c", "d", "e"].map(cache.get)).toEqual(["123456789", "1", undefined]);
});
