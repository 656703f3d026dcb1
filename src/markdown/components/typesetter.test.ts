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

test("text that is copied together with a formula keeps bold headings and names of linked files, but no buttons", () => {
  document.body.innerHTML = `<p class="font-semibold">Costs</p><p>See <span role="button" class="underline">Budget<svg></svg></span> <i></i><button>Copy CSV</button></p>`;
  const formula = document.querySelector("i");
  if (formula) typeset("x", formula, false);
  document.getSelection()?.selectAllChildren(document.body);
  const clipboardData = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData }));
  expect(clipboardData.getData("text/html")).toBe(
    '<p class="font-semibold" style="font-weight: bold;">Costs</p><p>See Budget <i>$x$</i></p>',
  );
});

test("table rows that are copied together with a formula stay a table", () => {
  document.body.innerHTML =
    "<div><table><tbody><tr><td>r</td><td></td></tr><tr><td>h</td><td>12</td></tr></tbody></table></div>";
  const [, formula] = document.querySelectorAll("td");
  if (formula) typeset("x", formula, false);
  document.getSelection()?.selectAllChildren(document.querySelector("tbody") ?? document.body);
  const clipboardData = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData }));
  expect(clipboardData.getData("text/html")).toBe(
    "<table><tbody><tr><td>r</td><td>$x$</td></tr><tr><td>h</td><td>12</td></tr></tbody></table>",
  );
});
