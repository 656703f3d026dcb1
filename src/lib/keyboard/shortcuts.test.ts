// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { filterShortcuts, isShortcutsKey, shortcutLabel } from "./shortcuts";

test("shortcuts are found by what they do, where they belong and their keys", () => {
  const found = (query: string) => filterShortcuts(query).flatMap(({ shortcuts }) => shortcuts.map(({ id }) => id));
  expect(found(" FIND in ")).toEqual(["find-conversation"]);
  expect(found("composer &")).toEqual([]);
  expect(found("chat &")).toHaveLength(5);
  expect(found("ctrl n")).toEqual(["new-bot"]);
  expect(shortcutLabel("reorder-section")).toBe("Alt ↑ / ↓");
});

test.each([
  ["?", {}, "div", true],
  ["?", {}, "input", false],
  ["?", { ctrlKey: true }, "div", false],
  ["/", { ctrlKey: true }, "div", true],
  ["/", { metaKey: true }, "textarea", false],
  ["/", { ctrlKey: true, shiftKey: true }, "div", false],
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
