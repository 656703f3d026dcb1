/*
 * What the walker, which runs inside a website, returns to the shell. Lengths are CSS pixels from the page's top left
 * corner. Members that do not apply are absent.
 */

export interface PageSnapshot {
  /** The page's URL after redirects. */
  readonly url: string;
  readonly title: string;
  readonly width: number;
  /** The height of the part that was read. */
  readonly height: number;
  readonly fullHeight: number;
  readonly background: string;
  readonly font: string;
  readonly color: string;
  /** The record of the body element; null if the body is not rendered. */
  readonly root: PageRecord | null;
  /** The number of elements, text nodes and pseudo-elements that were counted. */
  readonly records: number;
  /** Images that only the website's page can read, as data URLs by their original URL. */
  readonly files: Readonly<Record<string, string>>;
}

export interface PageBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The non-empty computed values of the `KEEP` properties. */
export type RecordStyle = Readonly<Record<string, string>>;

/** A styled run of a paragraph. */
export interface PageSpan {
  readonly text: string;
  readonly style?: RecordStyle;
  readonly href?: string;
}

/** An element, text node or pseudo-element that the page renders. The walker sets some members in later passes. */
export interface PageRecord extends PageBox {
  /**
   * An element's tag name; "img" for any picture, "svg" for a drawing, "#text" for words between elements, "::before",
   * "::after", "::marker" and "::backdrop". An icon from an icon font is a "#letter-shape" until the walker has
   * converted it to an "img".
   */
  t: string;
  /** The computed style. Text between elements has none, because it inherits its parent's. */
  s?: RecordStyle;
  /** The name for the layer. */
  n?: string;
  href?: string;
  /** The z-index, where it has an effect. */
  zi?: number;
  /** Whether the element is in the top layer, like an open modal dialog. */
  top?: true;
  /** The `::backdrop` of an element in the top layer. */
  bd?: PageRecord;
  /** The image URL of an "img". */
  src?: string;
  alt?: string;
  /** The markup of an "svg". */
  svg?: string;
  tx?: string;
  /** The height of all lines of the text, without padding. For vertical text, this is their width. */
  th?: number;
  /** Text runs with their own style. */
  sp?: readonly PageSpan[];
  /** Whether an empty form field shows its placeholder. */
  ph?: boolean;
  /** The height of the first line of text between elements. */
  ch?: number;
  /** The indent of the first line, in pixels, for a wrapped text that begins in the middle of a line. */
  ti?: number;
  /** The change of the letter spacing, in pixels, that compensates for the site's missing fonts. */
  ls?: number;
  /** Children, in document order. */
  k?: PageRecord[];
  /** True if an element with children has no box of its own, such as one with `display: contents`. */
  z?: true;
}

/** The names of the CSS properties that are recorded. */
export const KEEP = [
  "background-color",
  "background-image",
  "background-size",
  "background-position",
  "background-repeat",
  "background-clip",
  "mask-image",
  "mask-size",
  "mask-position",
  "mask-repeat",
  "border-top-width",
  "border-right-width",
  "border-bottom-width",
  "border-left-width",
  "border-top-style",
  "border-right-style",
  "border-bottom-style",
  "border-left-style",
  "border-top-color",
  "border-right-color",
  "border-bottom-color",
  "border-left-color",
  "border-top-left-radius",
  "border-top-right-radius",
  "border-bottom-right-radius",
  "border-bottom-left-radius",
  "box-shadow",
  "opacity",
  "filter",
  "overflow-x",
  "overflow-y",
  "position",
  "float",
  "z-index",
  "padding-top",
  "padding-right",
  "padding-bottom",
  "padding-left",
  "display",
  "align-items",
  "align-content",
  "justify-items",
  "justify-content",
  "color",
  "font-family",
  "font-size",
  "font-weight",
  "font-style",
  "line-height",
  "letter-spacing",
  "text-align",
  "direction",
  "writing-mode",
  "text-transform",
  "text-decoration-line",
  "white-space",
  "text-wrap",
  "object-fit",
  "object-position",
] as const;
