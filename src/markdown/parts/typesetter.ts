import katex from "katex";
import "katex/dist/katex.min.css";
// Marked formulas are copied as they were written, not as the characters they are drawn with.
import "katex/contrib/copy-tex";

/** Draws a formula into an element. What it cannot read stays as it was written. */
export function typeset(tex: string, element: HTMLElement, isDisplay: boolean): void {
  katex.render(tex, element, {
    displayMode: isDisplay,
    throwOnError: false,
    strict: "ignore",
    errorColor: "inherit",
    // In ems: a reply must not be able to draw over the app.
    maxSize: 40,
  });
}
