import { expect, test } from "vitest";
import { parseAddressing, spokenDecision } from "./spoken-words";

const MEMBERS = [{ name: "Ann" }, { name: "Anna" }, { name: "A.B" }];

test.each([
  ["hey everyone, status please", "@everyone status please"],
  ["all", "@everyone"],
  ["Anna what is new", "@Anna what is new"],
  ["hey ann - start", "@Ann start"],
  ["ask @Ann, please", "ask @Ann, please"],
  ["A.B go", "@A.B go"],
])("“%s” is addressed", (spoken, text) => {
  expect(parseAddressing(spoken, MEMBERS)).toEqual({ text, addressed: true });
});

test.each(["Annabel is here", "axb go", "mail me@everyone.example", ""])("“%s” addresses nobody", (text) => {
  expect(parseAddressing(text, MEMBERS)).toEqual({ text, addressed: false });
});

test.each([
  ["Okay.", "allow"],
  ["go ahead with it", "allow"],
  ["don’t", "deny"],
  ["no, wait", "deny"],
  ["yes… no, stop", undefined], // both a yes and a no
  ["okay, what does it delete", undefined],
  ["okay, not now", undefined],
  ["yesterday", undefined],
  ["maybe", undefined],
])("“%s” decides %s", (said, decision) => {
  expect(spokenDecision(said)).toBe(decision);
});
