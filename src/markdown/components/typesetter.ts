import katex from "katex";
import "katex/dist/katex.min.css";
// Adds `\ce` for chemical formulas.
import "katex/contrib/mhchem";
import "../copying/copy-rich-text";

/** A longer formula could freeze the app. */
const MAX_LENGTH = 5000;
/**
 * Matches TeX that defines a command, because a short formula could expand its own commands to millions of symbols.
 * Setting the row height of arrays (`\arraystretch`) is allowed.
 */
const DEFINITION = /\\(?:[gex]?def|(?:new|renew|provide)command)(?![a-z]|\\arraystretch\{\d(?:\.\d\d?)?\})/i;

/** Renders TeX into an element. TeX that is invalid, very long or defines commands is shown as source. */
export function typeset(tex: string, element: HTMLElement, isDisplay: boolean): void {
  element.textContent = tex;
  if (tex.length > MAX_LENGTH || DEFINITION.test(tex)) return;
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
