import { expect, test } from "vitest";
import type { Configuration, OnboardingRecord } from "@/lib/records/config";
import { ABOUT_YOU_DEFAULTS, starterMessage, withAboutYou } from "./about-you";
import { markHintSeen, onboardingDue } from "./onboarding-record";
import { nextWelcomeStep, previousWelcomeStep, welcomeSteps } from "./welcome-steps";

const newcomer = { remoteClient: false, legacyDone: false };

test.each<{ onboarding: OnboardingRecord; facts?: Partial<typeof newcomer>; due: boolean }>([
  { onboarding: {}, due: true },
  { onboarding: {}, facts: { legacyDone: true }, due: false },
  { onboarding: {}, facts: { remoteClient: true }, due: false },
  { onboarding: { completedAt: "2026-01-01", version: 0 }, facts: { legacyDone: true }, due: true },
  { onboarding: { completedAt: "2026-01-01", version: 1 }, due: false },
])("with $onboarding and $facts the welcome is due: $due", ({ onboarding, facts, due }) => {
  expect(onboardingDue({ onboarding } as Configuration, { ...newcomer, ...facts })).toBe(due);
});

test("a tip is marked as seen once", () => {
  expect(markHintSeen({ hintsSeen: ["a"] }, "b")).toEqual({ onboarding: { hintsSeen: ["a", "b"] } });
  expect(markHintSeen({ hintsSeen: ["a"] }, "a")).toBeNull();
});

test("the welcome flow includes only the available steps", () => {
  const steps = welcomeSteps({ reel: false, dictation: true, phone: false });
  expect(steps).toEqual(["hello", "permissions", "bot", "you", "learned"]);
  expect([previousWelcomeStep(steps, "hello"), previousWelcomeStep(steps, "reel")]).toEqual([null, null]);
  expect([nextWelcomeStep(steps, "learned"), nextWelcomeStep(steps, "reel")]).toEqual([null, null]);
});

const answers = { ...ABOUT_YOU_DEFAULTS, name: " Ada " };
const block = "<!-- about-you -->\n## About the person I work for\n- Call them Ada.\n<!-- /about-you -->";
const oldBlock = block.replace("Ada", "Bo");
const code = "First\n\n\n\nSecond";

test.each([
  { name: "an empty soul", soul: undefined, known: block, forgotten: undefined },
  { name: "a block alone", soul: oldBlock, known: block, forgotten: "" },
  {
    name: "text around a block",
    soul: `${code}\n\n${oldBlock}\n\nEnd`,
    known: `${code}\n\nEnd\n\n${block}`,
    forgotten: `${code}\n\nEnd`,
  },
  { name: "the same block", soul: `Be kind.\n\n${block}`, known: undefined, forgotten: "Be kind." },
  {
    name: "an end without a start",
    soul: "<!-- /about-you --> Hi",
    known: `<!-- /about-you --> Hi\n\n${block}`,
    forgotten: undefined,
  },
])("adding and removing answers preserves other text in $name", ({ soul, known, forgotten }) => {
  expect(withAboutYou(soul, answers)).toBe(known);
  expect(withAboutYou(soul, ABOUT_YOU_DEFAULTS, ["Call them Ada.", "Call them Bo."])).toBe(forgotten);
});

test("answers on another device replace or remove only the lines about the same questions", () => {
  const first = { name: "Ada", role: "a baker", focus: ["Writing"], ownFocus: "", updates: "short" } as const;
  const soul = withAboutYou("Be kind.", first)?.replace("- Help", "- The shop is closed on Mondays.\n- Help");
  const later = { ...ABOUT_YOU_DEFAULTS, name: "Bo", updates: "detailed" } as const;
  expect(withAboutYou(soul, later, ["Help with first: Writing."])?.split("\n").slice(2)).toEqual([
    "<!-- about-you -->",
    "## About the person I work for",
    "- Call them Bo.",
    "- They like updates with the full detail.",
    "- They work as: a baker.",
    "- The shop is closed on Mondays.",
    "<!-- /about-you -->",
  ]);
  const struckOut = ["Call them Bo.", "Help with first: Research."];
  expect(withAboutYou(soul, ABOUT_YOU_DEFAULTS, struckOut)).toBeUndefined(); // other lines than those of the first device
});

test("the starter message uses the first non-blank focus area", () => {
  const focus = [" ", "Writing"];
  expect(starterMessage({ ...answers, focus })).toBe("Let's start with writing. Here's what I need: ");
  expect(starterMessage({ ...answers, focus: [" "] })).toBeNull();
});
