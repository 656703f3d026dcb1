import { expect, test } from "vitest";
import { animationCss, animationPresetOf } from "./animation-presets";

test.each([
  ["orvane-pulse 1.2s ease infinite", "orvane-pulse 1200ms ease-in-out 0ms infinite"],
  ["orvane-float", "orvane-float 3000ms ease-in-out 0ms 1 both"],
  ["10ms steps(2, end) 90s orvane-spin 3", "orvane-spin 50ms linear 60000ms 1 both"],
  ["orvane-spin 1s, orvane-pulse 1s", null],
  ["orvane-wobble 1s", null],
  ["spin 1s", null],
])("%s is read and written as %s", (written, expected) => {
  const choice = animationPresetOf(written);
  expect(choice && animationCss(choice)).toBe(expected);
});
