import { expect, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import { offeredSections, settingsSectionMatches } from "./sections";

test.each([
  [
    "en",
    { language: "general", quiet: "general", dark: "appearance", csv: "usage", invite: "people", skin: "appearance" },
  ],
  ["de", { Sprache: "general", Ruhe: "general", dunkel: "appearance", CSV: "usage", Kosten: "usage" }],
  ["ja", { 言語: "general", ダーク: "appearance", 費用: "usage" }],
])("the search in %s finds settings by what their rows show and by synonyms", async (language, expected) => {
  await setLanguage(language);
  const sections = offeredSections(null);
  const found = Object.keys(expected).map((word) => [
    word,
    sections.find((section) => settingsSectionMatches(section, word))?.id,
  ]);
  await setLanguage("en");
  expect(Object.fromEntries(found)).toEqual(expected);
});
