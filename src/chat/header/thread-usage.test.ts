import { expect, test } from "vitest";
import type { ThreadUsage } from "@/lib/records/task";
import { formatTokenCount } from "@/lib/usage/usage";
import { contextFill, usageDetails, usageLabel } from "./thread-usage";

const usage = (fields: Partial<ThreadUsage>): ThreadUsage => ({ input: 900, output: 100, turns: 1, ...fields });

test.each([
  { thread: usage({ costUsd: 0.004 }), label: "$0.004", compact: "$0.004" },
  { thread: usage({ costUsd: 0.0004 }), label: "<$0.001", compact: "<$0.001" },
  { thread: usage({ costUsd: 1.25 }), label: "$1.25", compact: "$1.25" },
  { thread: usage({ costUsd: 1.25, isPartial: true }), label: "$1.25+", compact: "$1.25+" },
  { thread: usage({ cachedInput: 800 }), label: "200 new", compact: "200" },
  { thread: usage({}), label: "1k tok", compact: "1k" },
  { thread: usage({ input: 0, output: 0, turns: 0 }), label: "", compact: "" },
])("a thread is labelled $label", ({ thread, label, compact }) => {
  expect([usageLabel(thread), usageLabel(thread, true)]).toEqual([label, compact]);
});

test.each([
  [999, "999"],
  [1234, "1.2k"],
  [123_456, "123k"],
  [1_500_000, "1.5M"],
])("%i tokens are formatted as %s", (count, text) => {
  expect(formatTokenCount(count)).toBe(text);
});

test("the details of a nearly full context include a warning", () => {
  const full = usage({ context: { tokens: 90_000, window: 100_000 }, costUsd: 0.004 });
  expect(contextFill(full)).toMatchObject({ percent: 90, tone: "danger" });
  const details = usageDetails(full, "metered");
  expect(details).toContain("Context 90k (90% of 100k)\nLong thread:");
  expect(details.split("\n").at(-1)).toBe("$0.004 billed to your API key");
});
