// @vitest-environment happy-dom
import { expect, test } from "vitest";

Object.assign(document, { compatMode: "CSS1Compat" }); // KaTeX checks the mode when it loads
const { typeset } = await import("./typesetter");

test.each([
  String.raw`\def\a{${"+".repeat(1000)}}${String.raw`\a `.repeat(900)}`,
  String.raw`\newcommand{\a}[1]{${"#1".repeat(200)}}\def\b{\a{${"+".repeat(200)}}}${String.raw`\b `.repeat(400)}`,
])("a formula whose own commands expand to millions of symbols cannot freeze the app", (tex) => {
  const element = document.createElement("span");
  typeset(String.raw`\def\arraystretch{1.5}\begin{array}{c}a\end{array}`, element, false);
  expect(element.querySelector(".katex")).not.toBeNull();
  const before = process.cpuUsage();
  typeset(tex, element, false);
  expect(element.textContent).toBe(tex);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(2000);
});

test("a chemical equation has an arrow", () => {
  const element = document.createElement("span");
  typeset(String.raw`\ce{2H2O -> H3O+ + OH-}`, element, false);
  expect(element.textContent).toContain("→");
});
