import { expect, test } from "vitest";
import { mascotGradient } from "./colors";

test.each([
  ["green", "#8cd1b3", "#005932"],
  ["red", "#eeaeb1", "#7e2c30"],
  ["coral", "#f3b9af", "#85392d"],
  ["toString", "#8cd1b3", "#005932"],
])("the %s gradient runs from %s to %s", (color, light, dark) => {
  const [first, , last] = mascotGradient(color);
  expect([first, last]).toEqual([light, dark]);
});
