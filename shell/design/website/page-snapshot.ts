/*
 * What the walker, which runs inside a website, returns to the shell. Lengths are CSS pixels from the page's top left
 * corner. Members that do not apply are absent.
 */

export interface PageSnapshot {
  /** After redirects. */
  readonly url: string;
  readonly title: string;
  readonly width: number;
  /** As much of the page's height as was read. */
  readonly height: number;
  readonly fullHeight: number;
  readonly background: string;
  readonly font: string;
  readonly color: string;
  /** The body, unless it is not rendered. */
  readonly root: PageRecord | null;
  /** How many elements, runs of words and pseudo-elements were counted. */
  readonly records: number;
  /** Pictures that only the page can read, as data URLs by their address. */
  readonly files: Readonly<Record<string, string>>;
}

export interface PageBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Computed values of the `KEEP` properties that are not empty. */
export type RecordStyle = Readonly<Record<string, string>>;

/** A styled run of a paragraph. */
export interface PageSpan {
  readonly text: string;
  readonly style?: RecordStyle;
  readonly href?: string;
}

/** Something that the page renders. The walker fills in some members later. */
export interface PageRecord extends PageBox {
  /**
   * An element's tag name; "img" for any picture, "svg" for a drawing, "#text" for words between elements, "::before",
   * "::after", "::marker" and "::backdrop". The picture of an icon letter is a "#letter-shape" until it has been drawn.
   */
  t: string;
  /** Words between elements have none: they look like their parent. */
  s?: RecordStyle;
  /** A label. */
  n?: string;
  href?: string;
  /** The z-index, where it has an effect. */
  zi?: number;
  /** Whether the element is in the top layer, like an open modal dialog. */
  top?: true;
  /** The backdrop of an element in the top layer. */
  bd?: PageRecord;
  /** The address of an "img". */
  src?: string;
  alt?: string;
  /** The markup of an "svg", which needs nothing else. */
  svg?: string;
  tx?: string;
  /** The height of the words alone. */
  th?: number;
  /** The words as runs with their own look. */
  sp?: readonly PageSpan[];
  /** Whether an empty form field shows its placeholder. */
  ph?: boolean;
  /** The height of the first line of words between elements. */
  ch?: number;
  /** The change of the letter spacing, in pixels, where the site's own fonts are missing. */
  ls?: number;
  /** Children, in document order. */
  k?: PageRecord[];
  /** Whether an element with children has no box of its own. */
  z?: true;
}

/** The computed style that the records keep. */
export const KEEP = [
  "background-color",
  "background-image",
  "background-size",
  "background-position",
  "background-repeat",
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
  "overflow-x",
  "overflow-y",
  "position",
  "z-index",
  "padding-top",
  "padding-right",
  "padding-bottom",
  "padding-left",
  "display",
  "align-items",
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
  "text-transform",
  "text-decoration-line",
  "white-space",
  "object-fit",
  "object-position",
] as const;
