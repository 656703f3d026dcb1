import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createFileCache } from "./file-cache";

const fetchFile = vi.fn(async (url: string) => new Blob([url]));
const nextTurn = () => vi.advanceTimersByTimeAsync(1);

let revoked: string[];
beforeEach(() => {
  vi.useFakeTimers();
  fetchFile.mockClear();
  revoked = [];
  let made = 0;
  vi.spyOn(URL, "createObjectURL").mockImplementation(() => `blob:${++made}`);
  vi.spyOn(URL, "revokeObjectURL").mockImplementation((src) => void revoked.push(src));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("evicts the least recently used files that are not held", async () => {
  const cache = createFileCache(2, fetchFile);
  const a = cache.acquire("a");
  await Promise.all([a.loading, cache.load("a"), cache.load("b"), cache.load("c")]);
  await nextTurn();
  expect(fetchFile).toHaveBeenCalledTimes(3);
  expect(["a", "b", "c"].filter(cache.peek)).toEqual(["a", "c"]);
  a.release();
  await cache.load("d");
  await nextTurn();
  expect(["a", "b", "c", "d"].filter(cache.peek)).toEqual(["c", "d"]);
  expect(revoked).toEqual(["blob:2", "blob:1"]);
});

test("an invalidated file is fetched again, and its URL stays valid while held", async () => {
  const cache = createFileCache(2, fetchFile);
  const [one, other] = [cache.acquire("a"), cache.acquire("a")];
  await one.loading;
  cache.invalidate("a");
  one.release();
  await nextTurn();
  expect(revoked).toEqual([]);
  expect((await cache.load("a")).src).toBe("blob:2");
  other.release();
  await nextTurn();
  expect(revoked).toEqual(["blob:1"]);
});

test("does not cache a failure", async () => {
  const cache = createFileCache(2, fetchFile);
  fetchFile.mockRejectedValueOnce(new Error("asleep"));
  await expect(cache.load("a")).rejects.toThrow("asleep");
  await expect(cache.load("a")).resolves.toMatchObject({ src: "blob:1" });
});
