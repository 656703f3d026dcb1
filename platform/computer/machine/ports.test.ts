import { setImmediate as nextTurn } from "node:timers/promises";
import { expect, test } from "vitest";
import { openPorts } from "./ports";

test("requests to a helper that has just ended fail, and do not end the platform", async () => {
  const ports = openPorts(["--version"], "node"); // The helper ends at once.
  const connect = () =>
    ports.connect(80).then(
      () => "connected",
      () => "failed",
    );
  const outcomes: Promise<string>[] = [];
  for (const until = Date.now() + 1500; Date.now() < until; await nextTurn()) outcomes.push(connect(), connect());
  expect(new Set(await Promise.all(outcomes))).toEqual(new Set(["failed"]));
});
