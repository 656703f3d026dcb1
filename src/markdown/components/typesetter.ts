import katex from "katex";
import "katex/dist/katex.min.css";
// Makes copying a selected formula yield its TeX source instead of the rendered glyphs.
import "katex/contrib/copy-tex";

/** A longer formula could freeze the app. */
const MAX_LENGTH = 5000;

/** Renders TeX into an element. Invalid or very long TeX is shown as source. */
export function typeset(tex: string, element: HTMLElement, isDisplay: boolean): void {
  element.textContent = tex;
  if (tex.length > MAX_LENGTH) return;
  try {
    katex.render(tex, element, {
      displayMode: isDisplay,
      throwOnError: false,
      strict: "ignore",
      errorColor: "inherit",
      // In ems. It stops a formula from covering the app.
      maxSize: 40,
    });
  } catch (error) {
    // A deeply nested formula overflows the stack in KaTeX.
    console.warn("[markdown] a formula failed to render:", error);
    element.textContent = tex;
  }
}
