// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { FakeEventSource, installFakeBackend } from "../fake-backend";
import { streamPageEvents } from "./page-stream";

const deleted = { kind: "bot.deleted", botId: "b1" } as const;
let stop: () => void;
let visibility: DocumentVisibilityState;
const reader = {
  onFrame: vi.fn(),
  onMissedFrames: vi.fn(() => Promise.resolve(true)),
  onOpen: vi.fn(),
  onBroken: vi.fn(),
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  visibility = "visible";
  vi.spyOn(document, "visibilityState", "get").mockImplementation(() => visibility);
  const { source } = installFakeBackend();
  stop = streamPageEvents(reader);
  source().emit({ kind: "hello", resumed: true }, "4");
  source().emit(deleted, "5");
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const latestSource = () => {
  const source = FakeEventSource.opened.at(-1);
  if (!source) throw new Error("The stream was not opened");
  return source;
};
const openedCount = () => FakeEventSource.opened.length;

test("a broken stream resumes after the last received frame", () => {
  latestSource().onerror?.();
  expect(reader.onBroken).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(500);
  expect(latestSource().url).toBe("/api/events?since=5");
});

test("the stream also opens without a network, which a platform on this computer does not need", () => {
  stop();
  const connection = vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  onTestFinished(() => connection.mockRestore());
  const before = openedCount();
  stop = streamPageEvents(reader);
  expect(openedCount()).toBe(before + 1);
});

test("the JSON of a frame that arrives parsed is not read", () => {
  const event = {
    frame: deleted,
    lastEventId: "6",
    get data(): string {
      throw new Error("The JSON was read");
    },
  };
  latestSource().onmessage?.(event);
  expect(reader.onFrame).toHaveBeenCalledTimes(2);
  expect(reader.onFrame).toHaveBeenLastCalledWith(deleted);
});

test("40 seconds without frames or pings trigger a reconnect", () => {
  vi.advanceTimersByTime(30_000);
  latestSource().emit({ kind: "ping", at: 0 }, "9");
  vi.advanceTimersByTime(30_000);
  expect(openedCount()).toBe(1);
  vi.advanceTimersByTime(20_000);
  expect(openedCount()).toBe(2);
  expect(latestSource().url).toBe("/api/events?since=5");
});

test("the retry delay grows until a ping resets it", () => {
  const retriesWithin = (ms: number) => {
    const before = openedCount();
    latestSource().onerror?.();
    vi.advanceTimersByTime(ms);
    return openedCount() - before;
  };
  expect([retriesWithin(500), retriesWithin(500), retriesWithin(0)]).toEqual([1, 0, 0]);
  vi.advanceTimersByTime(500);
  latestSource().emit({ kind: "ping", at: 0 });
  expect(retriesWithin(500)).toBe(1);
});

test("a hidden page reconnects as soon as it becomes visible", () => {
  visibility = "hidden";
  latestSource().onerror?.();
  vi.advanceTimersByTime(60_000);
  expect(openedCount()).toBe(1);
  visibility = "visible";
  document.dispatchEvent(new Event("visibilitychange"));
  expect(openedCount()).toBe(2);
});

test("a reload advances the cursor only if its connection is still open", async () => {
  let finish = (_isLoaded: boolean) => {};
  reader.onMissedFrames.mockImplementation(() => new Promise((resolve) => (finish = resolve)));
  latestSource().emit({ kind: "hello", resumed: false }, "900");
  latestSource().emit(deleted, "901");
  latestSource().onerror?.();
  finish(true);
  await vi.advanceTimersByTimeAsync(500);
  expect(latestSource().url).toBe("/api/events?since=5");

  latestSource().emit({ kind: "hello", resumed: false }, "900");
  latestSource().emit(deleted, "902");
  finish(true);
  await vi.advanceTimersByTimeAsync(0);
  latestSource().onerror?.();
  vi.advanceTimersByTime(10_000);
  expect(latestSource().url).toBe("/api/events?since=902");
});
