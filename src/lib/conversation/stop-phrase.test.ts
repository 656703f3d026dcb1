import { expect, test } from "vitest";
import { isStopRequest } from "./stop-phrase";

test.each([
  ["Stop now!", true],
  [" please stop it now ", true],
  ["I said stop.", true],
  ["i've told you to stop it now", true],
  ["sotp right now everything", true],
  ["stop the build", false],
  ["don't stop", false],
  ["stop?", false],
  ["", false],
])("%o is a stop request: %s", (text, isStop) => {
  expect(isStopRequest(text)).toBe(isStop);
});
