import { expect, test } from "vitest";
import { Agenda } from "./agenda";

test("a new message runs before the rest of a started one, but after earlier queued messages", () => {
  const agenda = new Agenda();
  const addMessage = (...texts: string[]) => agenda.add(texts.map((text) => [{ does: "say", text }]));
  const takeNextText = () => agenda.take()?.map((step) => step.does === "say" && step.text)[0];
  addMessage("one", "the rest of one");
  addMessage("two");
  expect(takeNextText()).toBe("one");
  addMessage("three");
  expect([takeNextText(), takeNextText(), takeNextText(), takeNextText()]).toEqual([
    "two",
    "three",
    "the rest of one",
    undefined,
  ]);
  expect(agenda.isEmpty).toBe(true);
});
