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

test("copied text leaves out crossed-out words that are covered, and line numbers", () => {
  document.body.innerHTML = `<div class="chat-md"><p>On <span role="button"><span class="invisible">Monday</span></span>Tuesday</p><p><span class="select-none">1</span>Tea</p></div>`;
  document.getSelection()?.selectAllChildren(document.body);
  const clipboardData = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData }));
  expect(clipboardData.getData("text/html").replace(/<[^>]*>/g, "")).toBe("On TuesdayTea");
});

test("several copied tasks keep their ticks, also if only the text of the first one is selected", () => {
  const item = (box: string, name: string) =>
    `<li><span><input type="checkbox" ${box}></span><div><p>${name}</p></div></li>`;
  document.body.innerHTML = `<div class="chat-md"><ul>${item("checked", "Tea")}${item("", "Milk")}</ul></div>`;
  const [first, last] = [...document.querySelectorAll("p")].flatMap(({ firstChild }) => firstChild ?? []);
  if (first && last) document.getSelection()?.setBaseAndExtent(first, 0, last, 4);
  const clipboardData = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData }));
  expect(clipboardData.getData("text/html")).toBe(
    "<ul><li><div><p>☑ Tea</p></div></li><li><div><p>☐ Milk</p></div></li></ul>",
  );
  expect(clipboardData.getData("text/plain")).toBe("☑ Tea\n☐ Milk");
  expect(document.body.textContent).toBe("TeaMilk");
});

test("Ctrl+A in a thread selects only its messages, and in a field the browser selects the text", () => {
  document.body.innerHTML = `<p>$10.00</p><div data-reading-column><button>Thought</button><p>Hello</p><textarea></textarea></div>`;
  document.getSelection()?.removeAllRanges();
  const pressIn = (selector: string) => {
    const options = { key: "a", ctrlKey: true, bubbles: true, cancelable: true };
    return !document.querySelector(selector)?.dispatchEvent(new KeyboardEvent("keydown", options));
  };
  expect(["body > p", "textarea", "button"].map(pressIn)).toEqual([false, false, true]);
  expect(document.getSelection()?.toString()).toBe("ThoughtHello");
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

const REPLY = `<div class="chat-md"><ul><li><p>Gas</p></li><li><p>Power</p></li></ul><table><tr><td>1</td><td>2</td></tr></table><pre><code>if a:\n  b()</code></pre></div>`;
const OWN = `<div class="bubble-user"><div class="whitespace-pre-wrap">one\n\ntwo</div></div>`;

test.each([
  // A triple click selects up to the start of the next paragraph, item or cell.
  { from: "Gas", to: "Power", end: 0, html: "<ul><li><p>Gas</p></li></ul>" },
  { from: "1", to: "2", end: 0, html: "" }, // the browser copies it itself
  { from: "Gas", to: "Power", end: 2, html: "<ul><li><p>Gas</p></li><li><p>Po</p></li></ul>" },
  { from: "if a:\n  b()", to: "if a:\n  b()", end: 9, html: "<pre>if a:\n  b</pre>" },
  { from: "if a:\n  b()", to: "if a:\n  b()", end: 4, html: "" },
  { from: "one\n\ntwo", to: "one\n\ntwo", end: 8, html: '<div class="whitespace-pre-wrap">one<br><br>two</div>' },
])("selected from $from to $end characters of $to", ({ from, to, end, html }) => {
  document.body.innerHTML = REPLY + OWN;
  const text = (wanted: string) => {
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) if (texts.currentNode.textContent === wanted) return texts.currentNode;
    throw new Error(`No text ${wanted}`);
  };
  document.getSelection()?.setBaseAndExtent(text(from), 0, text(to), end);
  const clipboardData = new DataTransfer();
  document.dispatchEvent(new ClipboardEvent("copy", { clipboardData }));
  expect(clipboardData.getData("text/html")).toBe(html);
});
