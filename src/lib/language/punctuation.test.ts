import { afterEach, expect, test } from "vitest";
import { LANGUAGES } from "@/i18n/checks/languages";
import { asQuestion, inQuotationMarks, withParenthesis } from "./punctuation";
import { LANGUAGE_TABLES, setLanguage } from "./translate";

afterEach(() => setLanguage("en"));

test("inserted values and questions have the marks of the translations around them", async () => {
  for (const [code, loadTable] of LANGUAGE_TABLES) {
    await setLanguage(code);
    const table = await loadTable();
    const checks = Object.values(LANGUAGES).find((language) => language.table === table);
    const [marks] = checks?.quotes ?? [["“", "”"]];
    expect([code, inQuotationMarks("work")]).toEqual([code, marks?.join("work")]);
    expect([code, asQuestion("work").replace("¿", "")]).toEqual([code, `work${checks?.ends["?"] ?? "?"}`]);
  }
});

test("remarks stand in the language's parentheses", async () => {
  await setLanguage("ja");
  expect(withParenthesis(inQuotationMarks("仕事"), "ca_1")).toBe("「仕事」（ca_1）");
  await setLanguage("fr");
  expect(withParenthesis(inQuotationMarks("pro"), "ca_1")).toBe("« pro » (ca_1)");
});
