import { afterEach, expect, test, vi } from "vitest";
import { configureZendrel } from "../configuration";
import { eventStreamBaseUrl, getClientForUrl } from "./runtime-client";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  ["http://127.0.0.1:4870/v1/p/box/8000", "http://events-box.localhost:4870/v1/p/box/8000"],
  ["https://api.example.com/v1/p/box/8000", "https://api.example.com/v1/p/box/8000"],
])("the events of %s are read from %s", (runtimeUrl, streamUrl) => {
  expect(eventStreamBaseUrl(runtimeUrl)).toBe(streamUrl);
});

test.each([
  ["a short message", 10, 30_000],
  ["several photos", 16_000_000, 530_000],
])("the time for a prompt grows with its size: %s", async (_, size, limit) => {
  const timeout = vi.spyOn(AbortSignal, "timeout");
  configureZendrel({ getToken: async () => "token", fetch: async () => Response.json({}) });
  await getClientForUrl("https://api.example.com/box").prompt({
    sessionID: "s",
    parts: [{ type: "text", text: "a".repeat(size) }],
  });
  expect(timeout.mock.lastCall?.[0]).toBeCloseTo(limit, -2);
});

test.each([
  ["a long download of messages with photos succeeds", 20, { data: [] }],
  ["a download without new data for 30 seconds fails", 40, { error: { name: "TimeoutError" } }],
])("%s", async (_, secondsBetweenPieces, result) => {
  vi.useFakeTimers();
  vi.spyOn(AbortSignal, "timeout").mockImplementation((ms) => {
    const limit = new AbortController();
    setTimeout(() => limit.abort(new DOMException("signal timed out", "TimeoutError")), ms);
    return limit.signal;
  });
  const fetch = async (_: unknown, { signal }: RequestInit = {}) => {
    const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>();
    const writer = writable.getWriter();
    signal?.addEventListener("abort", () => void writer.abort(signal.reason));
    const pieces = ["[", " ", " ", "]"].map((piece) => new TextEncoder().encode(piece));
    pieces.forEach((piece, index) => {
      setTimeout(() => writer.write(piece).catch(() => {}), 1000 * secondsBetweenPieces * index);
    });
    setTimeout(() => writer.close().catch(() => {}), 1000 * secondsBetweenPieces * pieces.length);
    return new Response(readable);
  };
  configureZendrel({ getToken: async () => "token", fetch });
  const download = getClientForUrl("https://api.example.com/box").messages({ sessionID: "s" });
  await vi.advanceTimersByTimeAsync(200_000);
  expect(await download).toMatchObject(result);
});
