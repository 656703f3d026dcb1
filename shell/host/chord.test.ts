// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { chordOf, isChordPressed } from "./chord";

test.each([
  ["Ctrl+0", { key: "0", code: "Digit0" }, true],
  ["Ctrl+0", { key: "à", code: "Digit0" }, true], // a French keyboard
  ["Ctrl+R", { key: "к", code: "KeyR" }, true], // a Russian keyboard
  ["Ctrl+Plus", { key: "+", code: "Equal", shiftKey: true }, true],
  ["Ctrl+Shift+_", { key: "_", code: "Minus", shiftKey: true }, true],
  ["Ctrl+Shift+_", { key: "_", code: "Digit8" }, false], // Ctrl+8 on a French keyboard
  ["Ctrl+R", { key: "R", code: "KeyR", shiftKey: true }, false],
])("%s is pressed by %o: %s", (accelerator, press, isPressed) => {
  const event = new KeyboardEvent("keydown", { ctrlKey: true, ...press });
  expect(isChordPressed(event, chordOf(accelerator))).toBe(isPressed);
});
