// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { SendKey } from "./send-key";
import { filterShortcuts, isShortcutsKey, shortcutGroups, shortcutLabel } from "./shortcuts";

test("shortcuts are found by what they do, where they belong and their keys", () => {
  const found = (query: string, isMac = false) =>
    filterShortcuts(shortcutGroups("enter", isMac), query).flatMap(({ items }) => items.map(({ id }) => id));
  expect(found(" FIND in ")).toEqual(["find-conversation"]);
  expect(found("composer &")).toEqual([]);
  expect(found("chat &")).toHaveLength(5);
  expect(found("ctrl k")).toEqual(["command-palette"]);
  expect(found("⌘ k", true)).toEqual(["command-palette"]);
  expect(found("shift", true)).toEqual([]);
  expect(shortcutLabel("reorder-section")).toBe("Alt ↑ / ↓");
});

test.each<[SendKey, string, string]>([
  ["enter", "Enter", "Shift Enter"],
  ["shift-enter", "Shift Enter", "Enter"],
  ["mod-enter", "Ctrl Enter", "Enter"],
])("with %s to send, the sheet says so", (sendKey, send, newLine) => {
  const items = shortcutGroups(sendKey, false).flatMap((group) => group.items);
  const keysOf = (id: string) => items.find((item) => item.id === id)?.keys.join(" ");
  expect([keysOf("send-message"), keysOf("new-line")]).toEqual([send, newLine]);
});

test.each([
  ["?", {}, "div", true],
  ["?", {}, "input", false],
  ["?", { ctrlKey: true }, "div", false],
  ["/", { ctrlKey: true }, "div", true],
  ["/", { metaKey: true }, "textarea", false],
  ["/", { ctrlKey: true, shiftKey: true }, "div", true], // many keyboards have it above a digit
  ["/", {}, "div", false],
  ["?", { altKey: true }, "div", false],
])("%s with %o in a %s asks for the sheet: %s", (key, modifiers, place, isAsked) => {
  const element = document.body.appendChild(document.createElement(place));
  let answer: boolean | undefined;
  element.addEventListener("keydown", (event) => {
    answer = isShortcutsKey(event);
  });
  element.dispatchEvent(new KeyboardEvent("keydown", { key, ...modifiers }));
  expect(answer).toBe(isAsked);
});
