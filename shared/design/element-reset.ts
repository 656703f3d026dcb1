/* The CSS that the canvas, standalone pages and exports share, so that a board looks the same in all of them. */
import type { DesignStyle } from "./types";

const ELEMENT_RESET: readonly (readonly [selectors: string, declarations: string])[] = [
  ["*,*::before,*::after", "box-sizing:border-box;margin:0;padding:0;border:0 solid"],
  ["h1,h2,h3,h4,h5,h6", "font-size:inherit;font-weight:inherit"],
  ["a", "color:inherit;text-decoration:inherit"],
  ["ul,ol", "list-style:none"],
  ["img,svg", "display:block;vertical-align:middle"],
  ["img", "max-width:100%;height:auto"],
  ["button", "font:inherit;letter-spacing:inherit;color:inherit;background-color:transparent;border-radius:0"],
];

/** The style of the element that contains a board's root layer: the `body` of a standalone page. */
export const BOARD_DEFAULTS: DesignStyle = {
  background: "#ffffff",
  color: "#000000",
  "font-family": "Inter, system-ui, sans-serif",
  "font-size": "16px",
  "line-height": "normal",
  "text-align": "left",
  "letter-spacing": "normal",
};

/**
 * Returns rules that reset the browser's default styles. With a selector as `scope`, they apply only inside matching
 * elements.
 */
export function elementResetCss(scope?: string): string {
  const scopeSelector = (selector: string) => (scope ? `${scope} ${selector}` : selector);
  return ELEMENT_RESET.map(
    ([selectors, rules]) => `${selectors.split(",").map(scopeSelector).join(",")}{${rules}}`,
  ).join("");
}
