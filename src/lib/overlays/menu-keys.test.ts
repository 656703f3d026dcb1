import { expect, test } from "vitest";
import { itemIndexForKey, itemIndexForText } from "./menu-keys";

test.each([
  ["ArrowDown", -1, 0],
  ["ArrowDown", 2, 0],
  ["ArrowUp", -1, 2],
  ["ArrowUp", 0, 2],
  ["End", 0, 2],
  ["Home", 2, 0],
  ["Enter", 0, undefined],
])("%s from item %i moves to %s", (key, current, target) => {
  expect(itemIndexForKey(key, current, 3)).toBe(target);
});

test.each([
  ["p", -1, 0],
  ["p", 0, 2],
  ["pp", 2, 0],
  ["pi", 0, 2],
  ["pin", 2, 2],
  ["z", 0, undefined],
])("typing %s on item %i moves to %s", (typed, current, target) => {
  expect(itemIndexForText(["Paste", "Move to team", "Pin"], typed, current)).toBe(target);
});
