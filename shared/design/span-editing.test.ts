import { expect, test } from "vitest";
import { applySpanStyle, spanLook, spansForText, toggleSpanStyle, withText } from "./span-editing";

const BOLD = { "font-weight": "700" };
const spans = [{ text: "Go ", href: "#top" }, { text: "very", style: BOLD }, { text: " far" }];

test("a patch splits runs at a reversed or overlong range, and joins those that become equal", () => {
  expect(applySpanStyle(spans, 99, 5, { style: { "font-weight": null } })).toStrictEqual([
    spans[0],
    { text: "ve", style: BOLD },
    { text: "ry far" },
  ]);
  expect(applySpanStyle(spans, 0, 3, { href: null, style: BOLD })[0]).toStrictEqual({ text: "Go very", style: BOLD });
  expect(applySpanStyle(spans, 4, 4, { href: "#x" })).toEqual(spans);
});

test("toggling writes only what differs from the layer's own style", () => {
  const unbolded = toggleSpanStyle([{ text: "ab" }], 0, 1, BOLD, "bold");
  expect(unbolded).toEqual([{ text: "a", style: { "font-weight": "400" } }, { text: "b" }]);
  expect(toggleSpanStyle(unbolded, 0, 1, BOLD, "bold")).toEqual([{ text: "ab" }]);
  expect(spanLook(spans, 3, 7)).toEqual({ bold: true, italic: false, color: null, href: null });
  expect(spanLook(spans, 3, 3, BOLD).bold).toBe(false);
});

test.each([
  ["!Go very far", ["!Go ", "very", " far"]],
  ["Go veryy far", ["Go ", "veryy", " far"]],
  ["Go  far", ["Go ", " far"]],
])("typing %j extends or removes the run before the change", (text, runs) => {
  expect(spansForText(spans, text).map((span) => span.text)).toEqual(runs);
});

test("a text loses its spans with its last styled word", () => {
  const layer = { id: "a", type: "text", name: "A", style: {} } as const;
  const edited = withText({ ...layer, text: "very far", spans: spans.slice(1) }, " far");
  expect(edited).toStrictEqual({ ...layer, text: " far" });
});
