import { afterEach, expect, test } from "vitest";
import { LANGUAGES } from "@/i18n/checks/languages";
import { quoted, withRemark } from "./punctuation";
import { LANGUAGE_TABLES, setLanguage } from "./translate";

afterEach(() => setLanguage("en"));

test("inserted values are quoted with the marks of the translations around them", async () => {
  for (const [code, loadTable] of LANGUAGE_TABLES) {
    await setLanguage(code);
    const table = await loadTable();
    const [marks] = Object.values(LANGUAGES).find((language) => language.table === table)?.quotes ?? [["“", "”"]];
    expect([code, quoted("work")]).toEqual([code, marks?.join("work")]);
  }
});

test("remarks stand in the language's parentheses", async () => {
  await setLanguage("ja");
  expect(withRemark(quoted("仕事"), "ca_1")).toBe("「仕事」（ca_1）");
  await setLanguage("fr");
  expect(withRemark(quoted("pro"), "ca_1")).toBe("« pro » (ca_1)");
});
