// @vitest-environment happy-dom
import { expect, test } from "vitest";

Object.assign(document, { compatMode: "CSS1Compat" }); // KaTeX checks the mode when it loads
const { typeset } = await import("../components/typesetter");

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

test("text that is copied together with a reply keeps the line breaks of the user's own message", () => {
  document.body.innerHTML = `<p class="chat-md">Done</p><p class="whitespace-pre-wrap">one\n\ntwo</p>`;
  document.getSelection()?.selectAllChildren(document.body);
  const clipboardData = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData }));
  expect(clipboardData.getData("text/html")).toContain(">one<br><br>two</p>");
});
