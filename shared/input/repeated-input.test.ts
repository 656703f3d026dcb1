// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { guardRepeatedInput, onFirstClick } from "./repeated-input";

guardRepeatedInput();

const pressAt = (element: EventTarget, x = 0, { at = 0, pointerType = "mouse" } = {}) => {
  const press = new PointerEvent("pointerdown", { pointerType, clientX: x, bubbles: true });
  Object.defineProperty(press, "timeStamp", { value: at });
  element.dispatchEvent(press);
};

// Phones report a click count of 1 for each tap.
test.each([
  { second: "a double tap's second tap", x: 110, at: 1200, detail: 1, isHandled: false },
  { second: "a later tap", x: 110, at: 1600, detail: 1, isHandled: true },
  { second: "a tap elsewhere", x: 190, at: 1200, detail: 1, isHandled: true },
  { second: "a screen reader's click", x: 110, at: 1200, detail: 0, isHandled: true },
  { second: "a double click's second click", x: 190, at: 1200, detail: 2, isHandled: false },
])("$second is handled by a button that accepts only first clicks: $isHandled", ({ x, at, detail, isHandled }) => {
  let clicks = 0;
  const onClick = onFirstClick(() => clicks++);
  pressAt(window, 100, { at: 1000, pointerType: "touch" });
  pressAt(window, x, { at, pointerType: "touch" });
  onClick({ detail });
  expect(clicks === 1).toBe(isHandled);
});

const ROWS = "<p><button>Remove</button></p> <p><button>Remove</button></p>";
const REMOVE_ROW = () => document.querySelector("p")?.remove();
const replaceWith = (html: string) => () => {
  document.body.innerHTML = html;
};

test.each([
  { second: "the next row, which has moved up", html: ROWS, change: REMOVE_ROW, clicks: [1, 0, 1] },
  { second: "Stop in the place of Send", html: "<a>Send</a>", change: replaceWith("<a>Stop</a>"), clicks: [1, 0, 1] },
  {
    second: "the Delete of the dialog that a menu's Delete opened",
    html: "<p role=menu><a>Delete</a></p>",
    change: replaceWith("<p role=dialog><a>Delete</a></p>"),
    clicks: [1, 0, 1],
  },
  { second: "the next step's own Next", html: "<a>Next</a>", change: replaceWith("<a>Next</a>"), clicks: [1, 1, 1] },
  { second: "the same button", html: "<a>Next</a>", change() {}, clicks: [1, 1, 1] },
])("three quick clicks, from the second on over $second: $clicks", ({ html, change, clicks }) => {
  document.body.innerHTML = html;
  const control = () => document.querySelector("a, button") ?? expect.fail("nothing to click");
  document.elementFromPoint = control;
  const results = clicks.map((_, index) => {
    const target = control();
    let count = 0;
    target.addEventListener("click", () => count++, { once: true });
    pressAt(target);
    target.dispatchEvent(new MouseEvent("click", { detail: index + 1, bubbles: true, cancelable: true }));
    if (index === 0) change();
    return count;
  });
  expect(results).toEqual(clicks);
});

test("two quick taps on neighbours that stay in place both click", () => {
  document.body.innerHTML = "<button>Mo</button><button>Tu</button>";
  const [monday, tuesday] = document.querySelectorAll("button");
  document.elementFromPoint = () => monday ?? null;
  let clicks = 0;
  tuesday?.addEventListener("click", () => clicks++);
  for (const [index, day] of [monday, tuesday].entries()) {
    pressAt(day ?? window, 30 * index, { pointerType: "touch" });
    day?.dispatchEvent(new MouseEvent("click", { detail: 1, bubbles: true }));
  }
  expect(clicks).toBe(1);
});

test.each([
  { key: "Enter", html: "<textarea></textarea>", isAccepted: true },
  { key: "Enter", html: "<input>", isAccepted: false }, // it would submit the form again
  { key: "Enter", html: "<div role=search><input></div>", isAccepted: true },
  { key: "Enter", html: "<button></button>", isAccepted: false },
  { key: " ", html: "<input>", isAccepted: true },
  { key: " ", html: "<button></button>", isAccepted: false },
  { key: "ArrowDown", html: "<button></button>", isAccepted: true },
])("a held $key goes on in $html: $isAccepted, but never in what gets the focus meanwhile", (row) => {
  const { key, html, isAccepted } = row;
  document.body.innerHTML = `${html}<textarea id="next"></textarea>`;
  const hold = (selector: string, repeat: boolean) => {
    const event = new KeyboardEvent("keydown", { key, repeat, bubbles: true, cancelable: true });
    return document.querySelector(selector)?.dispatchEvent(event);
  };
  const field = "textarea, input, button";
  expect([hold(field, false), hold(field, true)]).toEqual([true, isAccepted]);
  expect(hold("#next", true)).toBe(key === "ArrowDown");
});
