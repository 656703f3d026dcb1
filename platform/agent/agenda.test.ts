import { expect, test } from "vitest";
import { Agenda } from "./agenda";

test("a new message runs before the rest of a started one, but after earlier queued messages", () => {
  const agenda = new Agenda();
  const write = (...texts: string[]) => agenda.add(texts.map((text) => [{ does: "say", text }]));
  const takeNextText = () => agenda.take()?.map((step) => step.does === "say" && step.text)[0];
  write("one", "the rest of one");
  write("two");
  expect(takeNextText()).toBe("one");
  write("three");
  expect([takeNextText(), takeNextText(), takeNextText(), takeNextText()]).toEqual([
    "two",
    "three",
    "the rest of one",
    undefined,
  ]);
  expect(agenda.isEmpty).toBe(true);
});
