import { expect, test } from "vitest";
import { fakeBot } from "@/store/fake-records";
import { slashCommands } from "./slash-commands";
import { suggestionsFor, triggerAt } from "./suggestion";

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

test("a complete mention suggests no file that contains the bot's name, because Enter would insert it", () => {
  const files = [{ path: "/tea/planning.md", rel: "planning.md" }];
  const recipient = { kind: "bot", bot: fakeBot("Bo") } as const;
  const sources = { recipient, bots: [fakeBot("Ann")], engines: [], canAuthorSkills: false, files };
  const suggested = (query: string) => suggestionsFor({ sign: "@", start: 0, query }, sources).map(({ name }) => name);
  expect([suggested("ann"), suggested("Ann ")]).toEqual([["Ann", "planning.md"], []]);
});

test("commands match by name and by description", () => {
  const idsFor = (query: string, can = false) =>
    slashCommands(query, { canLearn: can, canSetUp: can }).map(({ id }) => id);
  expect(idsFor("PL")).toEqual(["plan", "split"]);
  expect(idsFor("memory")).toEqual(["remember", "forget"]);
  expect(idsFor("", true).slice(0, 3)).toEqual(["learn", "setup", "plan"]);
  expect(idsFor("xyz")).toEqual([]);
});
