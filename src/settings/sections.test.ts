// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { setLanguage } from "@/lib/language/translate";
import { offeredSections, settingsSectionMatches } from "./sections";

test.each([
  [
    "en",
    {
      ...{ language: "general", quiet: "general", Deutsch: "general", csv: "usage", "last month": "usage" },
      ...{ plush: "appearance", graphite: "appearance", skin: "appearance", invite: "people" },
      ...{ "dark mode": "appearance", "add credits": "usage" },
    },
  ],
  [
    "de",
    {
      Sprache: "general",
      Ruhe: "general",
      Dunkelmodus: "appearance",
      dark: "appearance",
      Plüsch: "appearance",
      CSV: "usage",
      Kosten: "usage",
    },
  ],
  ["ja", { 言語: "general", ダークモード: "appearance", 費用: "usage" }],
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
