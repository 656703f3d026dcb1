import { afterEach, expect, test, vi } from "vitest";
import { configureZendrel } from "../configuration";
import { eventStreamBaseUrl, getClientForUrl } from "./runtime-client";

afterEach(() => vi.restoreAllMocks());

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
