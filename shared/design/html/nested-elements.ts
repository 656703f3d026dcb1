/*
 * Browsers move an element out of a parent that must not contain it, for example a button out of a button. Layers can
 * be nested in any way, so the HTML has a `div` or `span` for such a layer.
 */

import type { DesignStyle } from "../types";

export const HEADINGS = ["h1", "h2", "h3", "h4", "h5", "h6"];
export const INLINE_TAGS: ReadonlySet<string> = new Set(["span", "a", "button", "label", "strong", "em", "small"]);
const SINGLE_TAGS = new Set(["a", "button", "form"]);
/** Browsers close an open `<li>` when another one starts, if only these elements are open inside it. */
const TAGS_WITHIN_ITEM = new Set(["div", "p", "span", "a", "label", "strong", "em", "small"]);

/** Returns the tag, or `div` or `span` if one of the open elements must not contain an element with that tag. */
export function nestedTag(tag: string, openTags: readonly string[]): string {
  const isHeading = HEADINGS.includes(tag);
  if (isHeading && openTags.some((open) => HEADINGS.includes(open))) return "div";
  if (tag === "li" && openTags.findLast((open) => !TAGS_WITHIN_ITEM.has(open)) === "li") return "div";
  return SINGLE_TAGS.has(tag) && openTags.includes(tag) ? (tag === "form" ? "div" : "span") : tag;
}

/** Returns the style with which an `a`, `div` or `span` looks like the element that it replaces, whose tag is given. */
export function standInStyle(tag: string, style: DesignStyle): DesignStyle {
  if (tag === "li") return { display: "list-item", ...style };
  if (tag !== "button") return INLINE_TAGS.has(tag) ? style : { display: "block", ...style };
  // Only buttons centre their content vertically by default.
  const centred = !style.display && { "align-content": "center" };
  return { display: "inline-block", "text-align": "center", ...centred, ...style };
}
