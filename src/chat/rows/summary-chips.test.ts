import { expect, test } from "vitest";
import { digestText } from "./summary-chips";

test.each([
  { digest: { tools: [3, 4].map((count) => ({ name: "t", count })), toolsDropped: true }, text: "Did 7+ tool calls" },
  {
    digest: {
      toolCalls: 2,
      files: { changed: ["a"], added: ["b"], deleted: [], truncated: 3 },
      memory: [{ kind: "added" }, { kind: "deleted" }],
    },
    text: "Did 2 tool calls · 5 files changed · Memory: 1 saved",
  },
])("a digest reads $text", ({ digest, text }) => {
  expect(digestText(digest)).toBe(text);
});
