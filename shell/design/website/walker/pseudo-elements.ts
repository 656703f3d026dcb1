/*
 * Records the `::before` and `::after` pseudo-elements. Browsers have no API for their position, so after the walk each
 * one is briefly replaced by a real element with the same layout, which can be measured. All of them are measured in a
 * single layout pass.
 */

import { ignored } from "@shared/errors/ignored";
import type { PageBox, PageRecord, RecordStyle } from "../page-snapshot";
import type { BoardArea } from "./board-area";
import { childElements } from "./child-elements";
import { cleanText } from "./clean-text";
import { hasVisibleBox, isHidden, keptStyle, stackIndex } from "./computed-style";
import { type CounterValues, readCounters } from "./counters";
import { isEmpty, pageBox, rotationOf, roundTenth, wordsRange } from "./geometry";
import { isLetterShape, type LetterLook, type LetterShapes, letterStyle } from "./letter-shapes";
import { type PseudoSide, pseudoContent } from "./pseudo-content";
import { waitAtMost } from "./waiting";

export interface PseudoInfo {
  readonly kind: "img" | "text" | "box";
  readonly text: string;
  readonly url: string;
  readonly painted: boolean;
  /** Whether the pseudo-element only adds text within a line. */
  readonly inline: boolean;
  readonly s: RecordStyle;
  readonly zi: number | undefined;
  /** The style of the icon, if the text is a letter of an icon font. */
  readonly letter: LetterLook | undefined;
}

/** A pseudo-element whose record has no position yet. */
interface PendingPseudo {
  readonly element: Element;
  readonly side: PseudoSide;
  readonly info: PseudoInfo;
  readonly record: PageRecord;
  readonly siblings: PageRecord[];
  /** The layout as CSS declarations. */
  readonly layout: string;
}

const MARK = "data-orvane-pseudo";
const PROXY = "orvane-pseudo";
const HIDING_RULES = `
  [${MARK}~="before"]::before, [${MARK}~="after"]::after { display: none !important }`;
const IMAGE_TIMEOUT_MS = 2000;
const MAX_TEXT = 20_000;
const IMAGE_URL = /^(?:https?:|data:image\/)/i;
const NO_PADDING = { "padding-top": "0px", "padding-right": "0px", "padding-bottom": "0px", "padding-left": "0px" };

/** The CSS properties that determine a box's position and size. */
const LAYOUT = [
  ...["display", "position", "top", "right", "bottom", "left", "float", "clear", "z-index"],
  ...["width", "height", "min-width", "min-height", "max-width", "max-height", "box-sizing", "aspect-ratio"],
  ...["margin-top", "margin-right", "margin-bottom", "margin-left"],
  ...["padding-top", "padding-right", "padding-bottom", "padding-left"],
  ...["border-top-width", "border-right-width", "border-bottom-width", "border-left-width"],
  ...["border-top-style", "border-right-style", "border-bottom-style", "border-left-style"],
  ...["vertical-align", "line-height", "font-family", "font-size", "font-weight", "font-style", "font-stretch"],
  ...["font-variant", "font-feature-settings", "font-variation-settings", "font-kerning"],
  ...["letter-spacing", "word-spacing", "white-space", "text-wrap", "word-break", "overflow-wrap", "hyphens"],
  ...["text-transform", "text-indent", "text-align", "direction", "unicode-bidi", "writing-mode"],
  ...["text-orientation", "tab-size"],
  ...["flex-grow", "flex-shrink", "flex-basis", "order", "align-self", "justify-self"],
  ...["grid-row-start", "grid-row-end", "grid-column-start", "grid-column-end"],
  ...["transform", "translate", "rotate", "scale", "transform-origin", "zoom"],
  ...["overflow-x", "overflow-y", "contain", "content-visibility", "list-style-type", "list-style-position"],
];

export class PseudoElements {
  readonly #area: BoardArea;
  readonly #letters: LetterShapes;
  readonly #read = {
    "::before": new Map<Element, PseudoInfo | undefined>(),
    "::after": new Map<Element, PseudoInfo | undefined>(),
  };
  readonly #places = new Map<Element, number>();
  /** Read when the first counter is found, because most pages have none. */
  #counters: CounterValues | undefined;
  readonly #pending: PendingPseudo[] = [];

  constructor(area: BoardArea, letters: LetterShapes) {
    this.#area = area;
    this.#letters = letters;
  }

  /** Describes a pseudo-element, or returns undefined if it is invisible. */
  describe(element: Element, side: PseudoSide): PseudoInfo | undefined {
    const read = this.#read[side];
    if (!read.has(element)) read.set(element, this.#describe(element, side));
    return read.get(element);
  }

  hasAny(element: Element): boolean {
    return !!(this.describe(element, "::before") || this.describe(element, "::after"));
  }

  /** Adds a record for a pseudo-element. `measure` later sets its position, or removes it if it is invisible. */
  add(element: Element, side: PseudoSide, siblings: PageRecord[]): void {
    const info = this.describe(element, side);
    if (!info || this.#area.isFull) return;
    this.#area.countRecord();
    const { kind, s, zi, url } = info;
    const content = kind === "img" ? { t: "img", src: url, alt: "" } : { t: side };
    const record: PageRecord = { ...content, x: 0, y: 0, w: 0, h: 0, s, ...(zi !== undefined && { zi }) };
    siblings.push(record);
    this.#pending.push({ element, side, info, record, siblings, layout: layoutOf(getComputedStyle(element, side)) });
  }

  async measure(): Promise<void> {
    if (this.#pending.length === 0) return;
    const sizes = await this.#imageSizes();
    const dropped = new Map<PageRecord[], Set<PageRecord>>();
    const proxies = new Map<PendingPseudo, HTMLElement>();
    const restore = hidePseudoElements(this.#pending);
    try {
      for (const pending of this.#pending) proxies.set(pending, insertProxy(pending, sizes));
      // Do not change the page below this line, so that all measurements share one layout.
      for (const [pending, proxy] of proxies) {
        if (this.#completeRecord(pending, proxy)) continue;
        const records = dropped.get(pending.siblings) ?? new Set();
        dropped.set(pending.siblings, records.add(pending.record));
      }
    } finally {
      for (const proxy of proxies.values()) proxy.remove();
      restore();
    }
    for (const [siblings, records] of dropped) {
      siblings.splice(0, siblings.length, ...siblings.filter((record) => !records.has(record)));
    }
  }

  #describe(element: Element, side: PseudoSide): PseudoInfo | undefined {
    const style = getComputedStyle(element, side);
    const { content } = style;
    if (["", "none", "normal"].includes(content) || isHidden(style)) return undefined;
    const { text, url } = pseudoContent(content, {
      attr: (name) => element.getAttribute(name) ?? "",
      count: (name) => {
        this.#counters ??= readCounters(document.documentElement);
        return this.#counters[side].get(element)?.get(name) ?? this.#placeOf(element);
      },
    });
    const painted = hasVisibleBox(style);
    const kind = IMAGE_URL.test(url) ? "img" : text.trim() ? "text" : painted ? "box" : undefined;
    if (!kind) return undefined;
    const { display, position, float, zIndex, fontFamily } = style;
    const letter = kind === "text" && isLetterShape(text, fontFamily) ? letterStyle(style) : undefined;
    const flows = display === "inline" && ["static", "relative"].includes(position) && float === "none";
    return {
      ...{ kind, text, url, painted, letter, s: keptStyle(style) },
      inline: kind === "text" && !painted && !letter && flows,
      zi: zIndex === "auto" ? undefined : stackIndex(style, getComputedStyle(element).display),
    };
  }

  /**
   * Approximates a counter that no style changes, or that is in a shadow root: the element's position among its
   * siblings of the same kind.
   */
  #placeOf(element: Element): number {
    const known = this.#places.get(element);
    if (known) return known;
    const counts = new Map<string, number>();
    for (const sibling of element.parentElement ? childElements(element.parentElement) : [element]) {
      const place = (counts.get(sibling.localName) ?? 0) + 1;
      counts.set(sibling.localName, place);
      this.#places.set(sibling, place);
    }
    return this.#places.get(element) ?? 1;
  }

  async #imageSizes(): Promise<ReadonlyMap<string, HTMLImageElement>> {
    const images = new Map<string, HTMLImageElement>();
    for (const { info } of this.#pending) {
      if (info.kind !== "img" || images.has(info.url)) continue;
      const image = new Image();
      image.src = info.url;
      images.set(info.url, image);
    }
    const loading = [...images.values()].map((image) => image.decode().catch(ignored("the image is left out")));
    if (loading.length > 0) await waitAtMost(IMAGE_TIMEOUT_MS, Promise.all(loading));
    return images;
  }

  /** Completes the record of a measured pseudo-element. Returns whether it is visible. */
  #completeRecord({ info, record }: PendingPseudo, proxy: HTMLElement): boolean {
    const { kind, text, painted, letter, s } = info;
    const content = proxy.firstChild;
    let rect = (content instanceof HTMLImageElement ? content : proxy).getBoundingClientRect();
    if (kind === "text" && content instanceof Text) {
      const range = wordsRange(content);
      const words = range.getBoundingClientRect();
      if (!painted) rect = words;
      if (letter && painted) record.k = [this.#letters.add(text, letter, pageBox(words))];
      else if (letter) {
        record.s = { position: s.position ?? "static" };
        this.#letters.convertRecord(record, text, letter);
      } else {
        record.tx = cleanText(text).slice(0, MAX_TEXT);
        record.th = roundTenth(words.height);
        // Give a single line the height of its glyphs, because the record's box covers only these.
        const lineHeight = range.getClientRects().length === 1 && { "line-height": `${record.th}px` };
        if (!painted) record.s = { ...s, ...NO_PADDING, ...lineHeight };
      }
    }
    const isRotatable = kind === "box" || (kind === "text" && !letter && s.display !== "inline");
    const rotation = isRotatable ? rotationOf(proxy) : undefined;
    if (rotation) {
      record.s = { ...s, transform: rotation.transform };
      delete record.th; // The words were measured with the rotation.
    }
    const box: PageBox = rotation?.box ?? pageBox(rect);
    Object.assign(record, box);
    return !isEmpty(rect) && !this.#area.excludes(box);
  }
}

function layoutOf(style: CSSStyleDeclaration): string {
  let declarations = "";
  for (const property of LAYOUT) {
    const value = style.getPropertyValue(property);
    if (value) declarations += `${property}: ${value} !important; `;
  }
  return declarations;
}

/** Hides pseudo-elements, and returns the function that restores the page. */
function hidePseudoElements(pseudoElements: readonly PendingPseudo[]): () => void {
  const hiding = new CSSStyleSheet();
  hiding.replaceSync(HIDING_RULES);
  const marks = new Map<Element, string | null>();
  const sheets = new Map<DocumentOrShadowRoot, readonly CSSStyleSheet[]>();
  for (const { element, side } of pseudoElements) {
    const root = element.getRootNode() as Document | ShadowRoot;
    if (!sheets.has(root)) {
      sheets.set(root, [...root.adoptedStyleSheets]);
      root.adoptedStyleSheets = [...root.adoptedStyleSheets, hiding];
    }
    const mark = element.getAttribute(MARK);
    if (!marks.has(element)) marks.set(element, mark);
    element.setAttribute(MARK, `${mark ?? ""} ${side.slice(2)}`);
  }
  return () => {
    for (const [root, adopted] of sheets) root.adoptedStyleSheets = [...adopted];
    for (const [element, mark] of marks) {
      if (mark === null) element.removeAttribute(MARK);
      else element.setAttribute(MARK, mark);
    }
  };
}

/** Adds the element that replaces a pseudo-element while it is measured. */
function insertProxy(
  { element, side, info, layout }: PendingPseudo,
  images: ReadonlyMap<string, HTMLImageElement>,
): HTMLElement {
  const proxy = document.createElement(PROXY);
  // Reset all rules of the page, while inheriting from the element as the pseudo-element did.
  proxy.style.cssText = `all: unset !important; ${layout}`;
  if (info.kind !== "img") proxy.textContent = info.text;
  else {
    const image = new Image();
    image.src = info.url;
    const { naturalWidth = 0, naturalHeight = 0 } = images.get(info.url) ?? {};
    const size = `width: ${naturalWidth}px !important; height: ${naturalHeight}px !important;`;
    const reset = "margin: 0 !important; padding: 0 !important; border: 0 !important;";
    if (naturalWidth > 0) image.style.cssText = `display: inline !important; ${size} ${reset}`;
    proxy.append(image);
  }
  const parent = element.shadowRoot ?? element;
  if (side === "::before") parent.prepend(proxy);
  else parent.append(proxy);
  return proxy;
}
