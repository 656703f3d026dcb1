// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { SendKey } from "./send-key";
import { filterShortcuts, isShortcutsKey, shortcutGroups, shortcutLabel } from "./shortcuts";

test("finds shortcuts by description, category and keys", () => {
  const matchingIds = (query: string, isMac = false) =>
    filterShortcuts(shortcutGroups("enter", isMac), query).flatMap(({ items }) => items.map(({ id }) => id));
  expect(matchingIds(" FIND in ")).toEqual(["find-conversation"]);
  expect(matchingIds("composer &")).toEqual([]);
  expect(matchingIds("chat &")).toHaveLength(6);
  expect(matchingIds("ctrl k")).toEqual(["command-palette"]);
  expect(matchingIds("⌘ k", true)).toEqual(["command-palette"]);
  expect(matchingIds("shift", true)).toEqual([]);
  expect(shortcutLabel("reorder-section")).toBe("Alt ↑ / ↓");
});

test.each<[SendKey, string, string]>([
  ["enter", "Enter", "Shift Enter"],
  ["shift-enter", "Shift Enter", "Enter"],
  ["mod-enter", "Ctrl Enter", "Enter"],
])("lists the right keys when the send key is %s", (sendKey, send, newLine) => {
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
  ["/", { ctrlKey: true, shiftKey: true }, "div", true], // some layouts need Shift to type "/"
  ["/", {}, "div", false],
  ["?", { altKey: true }, "div", false],
])("%s with %o in a %s opens the shortcuts dialog: %s", (key, modifiers, place, isAsked) => {
  const element = document.body.appendChild(document.createElement(place));
  let result: boolean | undefined;
  element.addEventListener("keydown", (event) => {
    result = isShortcutsKey(event);
  });
  element.dispatchEvent(new KeyboardEvent("keydown", { key, ...modifiers }));
  expect(result).toBe(isAsked);
});
