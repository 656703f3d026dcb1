import { readFileSync } from "node:fs";
import { rootTokens } from "@shared/design/tokens/token-blocks";
import { addModeBlock, removeModeBlocks, renameTokenName, setTokenValue } from "@shared/design/tokens/token-edits";
import { expect, test } from "vitest";
import { inlineVarRefs, resolveTokens } from "./references";
import { modeSlug, tokenRows } from "./token-modes";
import { modeAsRootCss, modeRulesForTokens, variablesForCode } from "./tokens-for-code";

const DARK = '[data-mode="dark"]';
const THEME = `:root {\n  --gap: 8; /* note */\n  --cta: "Sign; up";\n}\n\n${DARK} {\n  --gap: 8px;\n}\n`;

test.each([
  ["an empty file", "", "", "1", ":root {\n  --a: 1;\n}\n"],
  ["a new mode", "", "dark", "1;}", `${DARK} {\n  --a: 1;\n}\n`],
  ["comments", ":root{/* --a: 0; */ --a:2 /* why */; }", "", "1", ":root{/* --a: 0; */ --a: 1 /* why */; }"],
  ["a repeat", ":root {\n  --a: 2;\n  --a: 3;\n}", "", "1", ":root {\n  --a: 1;\n}"],
  ["no last semicolon", ":root{--b:2}", "", "1", ":root{--b:2;\n  --a: 1;\n}"],
  ["an unclosed comment", "/* x", "dark", "1", `/* x */\n\n${DARK} {\n  --a: 1;\n}\n`],
  ["an apostrophe", ":root{--a:2}", "", `Don't "ask"`, String.raw`:root{--a: "Don't \"ask\"";}`],
  ["an open bracket", ":root{--a:2}", "", "rgb(1, 2", ":root{--a: rgb(1, 2);}"],
  ["a blank value", ":root{--a:2}", "", " ", ":root{--a:2}"],
  ["removal everywhere", `:root{--a:1;--ab:2} ${DARK}{--a:3}`, "", null, `:root{--ab:2} ${DARK}{}`],
  ["removal in a mode", `:root{--a:1} ${DARK}{--a:3}`, "dark", null, `:root{--a:1} ${DARK}{}`],
])("sets a token: %s", (_case, text, mode, value, expected) => {
  expect(setTokenValue(text, mode, "--a", value)).toBe(expected);
});

test.each(["colors.min.css", "src/props.sizes.css", "src/props.fonts.css"])("edits only one token of %s", (file) => {
  const text = readFileSync(`node_modules/open-props/${file}`, "utf8");
  const tokens = rootTokens(text);
  expect(tokens.size).toBeGreaterThan(20);
  for (const name of [...tokens.keys()].filter((_name, index) => index % 7 === 0)) {
    expect(rootTokens(setTokenValue(text, "", name, "1px"))).toEqual(new Map(tokens).set(name, "1px"));
  }
});

test.each([
  ".dark { --ink: #fff; --glow: 1; }",
  "@layer base { .dark { --ink: #fff; --glow: 1; } }",
  "@media (prefers-color-scheme: dark) { :root { --ink: #fff; --glow: 1; } }",
])("the dark theme of a website's style sheet does not replace the default values: %s", (dark) => {
  const text = `@layer base { :root { --ink: #000; } }\n${dark}`;
  expect([...rootTokens(text)]).toEqual([
    ["--ink", "#000"],
    ["--glow", "1"],
  ]);
  const edited = setTokenValue(text, "", "--ink", "#111");
  expect(edited).toBe(text.replace("#000", "#111"));
  expect(rootTokens(edited).get("--ink")).toBe("#111");
  expect(rootTokens(setTokenValue(text, "", "--ink", null)).has("--ink")).toBe(false);
});

test("modes inherit, and are added and removed", () => {
  expect(tokenRows(THEME, "dark")).toEqual([
    { name: "--gap", value: "8px", inherited: false },
    { name: "--cta", value: '"Sign; up"', inherited: true },
  ]);
  const names = ["High Contrast!", "Größe Élevée", "Основний", "見出し ガイド", "Default", "?!"];
  expect(names.map(modeSlug)).toEqual(["high-contrast", "grosse-elevee", "основний", "見出し-ガイド", "", ""]);
  expect(addModeBlock(THEME, "dark")).toBe(THEME);
  expect(removeModeBlocks(addModeBlock(THEME, "print"), "print").trimEnd()).toBe(THEME.trimEnd());
});

test("references are renamed, inlined and resolved exactly", () => {
  expect(renameTokenName("--brand: var(--brand-dark)", "--brand", "--main")).toBe("--main: var(--brand-dark)");
  expect(inlineVarRefs("var(--a, rgb(0, 0, 0)) var(--b, var(--a))", new Map([["--a", "red"]]))).toBe(
    "red var(--b, red)",
  );
  expect(resolveTokens("var(--a)", new Map([["--a", "var(--a) ".repeat(50)]])).length).toBeLessThan(1_000_000);
});

test("writes the variables for code", () => {
  expect(variablesForCode(THEME, "css")).toBe(THEME.replace(" /* note */", ""));
  expect(JSON.parse(variablesForCode(THEME, "json"))).toEqual({
    gap: { type: "number", value: 8, modes: { dark: "8px" } },
    cta: { type: "string", value: "Sign; up" },
  });
  expect(modeAsRootCss(THEME, "dark")).toBe(':root { --gap: 8px; --cta: "Sign; up"; }');
  expect(modeRulesForTokens(THEME, new Set(["--gap"]))).toBe(`${DARK}{--gap:8px}`);
});
