import { expect, test } from "vitest";
import { formatTarget, parseTarget } from "./page-observation";

test.each([
  { ref: "el_1", role: "button", label: 'Say "hi"', value: undefined, isNew: false, notes: undefined },
  {
    ref: "el_12",
    role: "textbox",
    label: "City = (home)",
    value: 'A\\B "C" (D)',
    isNew: true,
    notes: ["required", 'at "x"'],
  },
])("a target survives its line: $label", (target) => {
  expect(parseTarget(formatTarget(target))).toEqual(target);
});
