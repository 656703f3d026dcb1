import { expect, test } from "vitest";
import { slashCommands } from "./slash-commands";
import { triggerAt } from "./suggestion";

test.each([
  ["/pl", { sign: "/", start: 0, query: "pl" }],
  ["a /pl", null],
  ["/pl an", null],
  ["hi @ann lee", { sign: "@", start: 3, query: "ann lee" }],
  ["hi\n@", { sign: "@", start: 3, query: "" }],
  ["mail@ann", null],
  ["了解。@ann", { sign: "@", start: 3, query: "ann" }],
  ["了解。＠ann", { sign: "@", start: 3, query: "ann" }],
  ["(@ann", null],
  ["@ann\n", null],
  [`@${"a".repeat(64)}`, { sign: "@", start: 0, query: "a".repeat(64) }],
  [`@${"a".repeat(65)}`, null],
])("%j has the autocomplete trigger %o", (text, typed) => {
  expect(triggerAt(`${text}|and more @here`, text.length)).toEqual(typed);
});

test("commands match by name and by description", () => {
  const idsFor = (query: string, can = false) =>
    slashCommands(query, { canLearn: can, canSetUp: can }).map(({ id }) => id);
  expect(idsFor("PL")).toEqual(["plan", "split"]);
  expect(idsFor("memory")).toEqual(["remember", "forget"]);
  expect(idsFor("", true).slice(0, 3)).toEqual(["learn", "setup", "plan"]);
  expect(idsFor("xyz")).toEqual([]);
});
