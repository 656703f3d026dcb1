import { expect, test } from "vitest";
import { formatFastModeCost, mayKeyBeGood, usageLines } from "./key-test";

test("the usage of fast mode, and which failed keys may be saved anyway", () => {
  expect([undefined, 0.00012, 0.5, 2].map(formatFastModeCost)).toEqual(["$0", "$0.0001", "$0.500", "$2.00"]);
  const last = { status: "not_found", steps: 3, seconds: 2, cost: 0, at: 0 };
  expect(usageLines({ runs: 1, steps: 3, decisions: 3, cost: 0, seconds: 2.4, last })).toBe(
    "This session: 1 run · 3 steps · 2s · $0\nLast: not found in 3 steps, 2s",
  );
  const mayFailedKeyBeGood = (error: string) => mayKeyBeGood({ ok: false, error });
  expect(["OpenRouter rejected it", "No Credits left", "No answer in time"].map(mayFailedKeyBeGood)).toEqual([
    false,
    false,
    true,
  ]);
});
