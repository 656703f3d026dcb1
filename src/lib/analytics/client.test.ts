// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { writeStoredText } from "@/lib/storage/stored";
import { AnalyticsClient } from "./client";

test("events carry a random id, also after an earlier version has stored the user's email address", () => {
  writeStoredText("orvane.analytics.person", "ada@example.com");
  const request = vi.fn(async (_: string, _options: { readonly body: string }) => new Response());
  vi.stubGlobal("fetch", request);
  for (const event of ["one", "two"]) new AnalyticsClient("http://analytics.example", "key").capture(event, {});
  const [first, second] = request.mock.calls.map(([, { body }]) => JSON.parse(body).person);
  expect(first).toMatch(/^[\w-]{8,}$/);
  expect(second).toBe(first);
  vi.unstubAllGlobals();
});
