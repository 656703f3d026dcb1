import type { IdeQuestion } from "@shared/code-remote/records";
import { expect, test } from "vitest";
import { answersByHeader, togglePicked } from "./answers";

const question = (header: string, multiSelect: boolean): IdeQuestion => ({
  header,
  question: `${header}?`,
  options: [{ label: "A" }, { label: "B" }],
  multiSelect,
});
const ONE = question("One", false);
const MANY = question("Many", true);

test("a typed answer replaces a single choice, and is added to several", () => {
  const picked = { One: ["A"], Many: ["A", "B"] };
  expect(answersByHeader([ONE, MANY], { picked, typed: {} })).toEqual({ One: "A", Many: "A, B" });
  expect(answersByHeader([ONE, MANY], { picked, typed: { One: " C ", Many: "C" } })).toEqual({
    One: "C",
    Many: "A, B, C",
  });
  expect(answersByHeader([ONE, MANY], { picked: {}, typed: { One: " " } })).toEqual({});
});

test("a second tap clears an option", () => {
  expect(togglePicked(["A"], "B", ONE)).toEqual(["B"]);
  expect(togglePicked(["A"], "B", MANY)).toEqual(["A", "B"]);
  expect(togglePicked(["A"], "A", ONE)).toEqual([]);
});
