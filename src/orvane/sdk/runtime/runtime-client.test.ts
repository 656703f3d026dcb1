import { expect, test } from "vitest";
import { eventStreamBaseUrl } from "./runtime-client";

test.each([
  ["http://127.0.0.1:4870/v1/p/box/8000", "http://events-box.localhost:4870/v1/p/box/8000"],
  ["https://api.example.com/v1/p/box/8000", "https://api.example.com/v1/p/box/8000"],
])("the events of %s are read from %s", (runtimeUrl, streamUrl) => {
  expect(eventStreamBaseUrl(runtimeUrl)).toBe(streamUrl);
});
