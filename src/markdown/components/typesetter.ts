import katex from "katex";
import "katex/dist/katex.min.css";
// Makes copying a selected formula yield its TeX source instead of the rendered glyphs.
import "katex/contrib/copy-tex";

/** Renders TeX into an element. Invalid TeX is shown as source. */
export function typeset(tex: string, element: HTMLElement, isDisplay: boolean): void {
  katex.render(tex, element, {
    displayMode: isDisplay,
    throwOnError: false,
    strict: "ignore",
    errorColor: "inherit",
    // In ems. It stops a formula from covering the app.
    maxSize: 40,
  });
}
