import { expect, test } from "vitest";
import { initialsOf } from "./initials";

test.each([
  ["mara.lind@home.example", "ML"],
  ["Mara Johanna Lind", "MJ"],
  ["  mara", "M"],
  ["_x-y", "XY"],
  ["@home", "?"],
  ["", "?"],
])("the initials of %o are %s", (label, initials) => {
  expect(initialsOf(label)).toBe(initials);
});
