import type { PageBox, PageRecord, PageSpan } from "../page-snapshot";
import { isTransparent } from "../paint";
import type { BoardArea } from "./board-area";
import { cleanText } from "./clean-text";
import { hasVisibleBox, isHidden, keptStyle, stackIndex } from "./computed-style";
import { drawingMarkup } from "./drawings";
import { isEmpty, pageBox, rotationOf, roundTenth, wordsRange } from "./geometry";
import { isLetterShape, type LetterShapes, letterStyle } from "./letter-shapes";
import { ListMarkers } from "./list-markers";
import { displayedText, holdsSpacedParts, Paragraphs } from "./paragraphs";
import type { PseudoElements } from "./pseudo-elements";
import { scaleLengths, scaleOf } from "./scaled-lengths";
import { isPushedDown, type TextRegion, TextRegions } from "./text-regions";

const MAX_TEXT = 20_000;
const MAX_FIELD_TEXT = 2000;
const MAX_LABEL = 80;
const MAX_ALT = 300;
/**
 * The maximum nesting depth of records, because JSON cannot be nested without limit. Deeper elements are recorded as
 * siblings of their parent.
 */
const MAX_DEPTH = 500;
const MIN_IMAGE_PX = 3;
const MIN_DRAWING_PX = 4;
/** The maximum length of an SVG's markup in a board. Longer ones, such as illustrations, become files of the design. */
const MAX_DRAWING_IN_BOARD = 30_000;
/** Images up to this size are treated as tracking pixels. */
const MAX_TRACKING_PX = 2;

const SKIPPED = new Set(
  "script style noscript template iframe frame object embed link meta head title audio source track map area canvas".split(
    " ",
  ),
);
const FIELDS_WITHOUT_TEXT = ["hidden", "checkbox", "radio"];
/** Input types that do not display their value as text. */
const FIELDS_WITH_HIDDEN_VALUE = ["range", "color", "image"];

/** URLs of advertising and analytics beacons. */
const TRACKING_ADDRESS = new RegExp(
  [
    "facebook.com/tr",
    "google-analytics.com",
    "googletagmanager.com",
    "doubleclick.net",
    "bat.bing.com",
    "px.ads.linkedin.com",
    "analytics.twitter.com",
    "t.co/i/adsct",
    "scorecardresearch.com",
    "quantserve.com",
  ]
    .map((address) => `(?:/|\\.)${address.replaceAll(".", "\\.")}`)
    .join("|"),
  "i",
);

/** Elements whose content is not walked. */
const REPLACED = new Set(["img", "svg", "video", "input", "textarea", "select"]);

const TOP_LAYER = CSS.supports("selector(:popover-open)") ? ":modal, :popover-open" : "dialog[open]";

/** Styles that remove the side on which an inline box continues in another line. */
const NO_START = { "padding-left": "0px", "border-left-width": "0px" };
const NO_END = { "padding-right": "0px", "border-right-width": "0px" };

interface ElementRecord {
  readonly record: PageRecord;
  readonly display?: string;
  /** The child nodes to record; by default all. */
  readonly nodes?: Iterable<Node>;
}

/** An element whose children are currently being read. */
interface OpenElement {
  readonly element: Element;
  readonly record: PageRecord;
  readonly display: string;
  readonly children: PageRecord[];
  /** The array to which the element's record is added. */
  readonly siblings: PageRecord[];
  readonly nodes: Iterator<Node>;
}

export class ElementWalk {
  readonly #area: BoardArea;
  readonly #letters: LetterShapes;
  readonly #pseudo: PseudoElements;
  readonly #paragraphs: Paragraphs;
  readonly #regions = new TextRegions();
  readonly #markers = new ListMarkers(this.#regions);
  readonly #records = new Map<Element, PageRecord>();

  constructor(area: BoardArea, letters: LetterShapes, pseudo: PseudoElements) {
    this.#area = area;
    this.#letters = letters;
    this.#pseudo = pseudo;
    this.#paragraphs = new Paragraphs(pseudo);
  }

  /** Records an element and its content. Returns undefined if none of it is visible on the board. */
  recordElement(element: Element, parentDisplay: string): PageRecord | undefined {
    const found: PageRecord[] = [];
    const open: OpenElement[] = []; // A stack, because a deeply nested page would exceed the call stack.
    this.#openElement(element, parentDisplay, found, open);
    for (let parent = open.at(-1); parent; parent = open.at(-1)) {
      const next = this.#area.isFull ? undefined : parent.nodes.next();
      if (!next || next.done) {
        open.pop();
        this.#closeElement(parent, open.length);
      } else if (next.value instanceof Text) {
        parent.children.push(...this.#wordsRecords(next.value));
      } else if (next.value instanceof Element) this.#openElement(next.value, parent.display, parent.children, open);
    }
    for (const float of this.#regions.onBackground) {
      const record = this.#records.get(float);
      if (record) record.zi ??= 0; // Browsers paint floats above the backgrounds of later elements.
    }
    return found[0];
  }

  #openElement(element: Element, parentDisplay: string, siblings: PageRecord[], open: OpenElement[]): void {
    const read = this.#readOwn(element, parentDisplay);
    if (!read) return;
    const { record, display } = read;
    if (display === undefined) {
      this.#addRecord(element, record, siblings);
      return;
    }
    const children: PageRecord[] = [];
    this.#pseudo.add(element, "::before", children);
    const nodes = (read.nodes ?? shownChildren(element))[Symbol.iterator]();
    open.push({ element, display, record, children, siblings, nodes });
  }

  #closeElement({ element, record, children, siblings }: OpenElement, depth: number): void {
    this.#pseudo.add(element, "::after", children);
    if (record.k) children.push(...record.k); // `k` contains the text of a paragraph with floating elements.
    if (record.z && children.length === 0) return;
    const isTooDeep = depth > MAX_DEPTH;
    record.k = isTooDeep ? [] : children;
    this.#addRecord(element, record, siblings);
    if (isTooDeep) siblings.push(...children);
  }

  #addRecord(element: Element, record: PageRecord, siblings: PageRecord[]): void {
    scaleLengths(record, scaleOf(getComputedStyle(element)));
    siblings.push(record);
    this.#records.set(element, record);
    if (record.s?.display !== "list-item" || this.#area.isFull) return;
    const marker = this.#markers.read(element, record);
    if (!marker || this.#area.excludes(marker)) return;
    this.#area.countRecord();
    siblings.push(marker);
  }

  /**
   * Records an element without its children. If the children must be recorded too, returns the `display` value that
   * applies to them.
   */
  #readOwn(element: Element, parentDisplay: string): ElementRecord | undefined {
    if (this.#area.isFull || SKIPPED.has(element.localName)) return undefined;
    if (element instanceof HTMLDialogElement && !element.open) return undefined;
    const style = getComputedStyle(element);
    if (isHidden(style)) return undefined;
    // Elements with `display: contents` have no box whose visibility could be checked.
    const isContents = style.display === "contents";
    if (!isContents && !element.checkVisibility()) return undefined;
    const rect = element.getBoundingClientRect();
    const hasNoBox = isEmpty(rect);
    const box = pageBox(rect);
    if (!hasNoBox && this.#area.excludes(boxWithContent(element, rect, style))) return undefined;
    const unclipped = clipsEverything(element, rect, style) ? unclippedIn(element) : undefined;
    if (unclipped?.length === 0) return undefined;
    this.#area.countRecord();

    const record: PageRecord = { t: element.localName, ...box, s: keptStyle(style), ...labelAndLinkOf(element) };
    // Only an element whose content is not walked is recorded as rotated, because the boxes of content inside a rotated
    // element cannot be measured without the rotation.
    const isWalked = !REPLACED.has(element.localName) && (element.hasChildNodes() || this.#pseudo.hasAny(element));
    if (!isWalked) recordRotation(record, element);
    const zi = stackIndex(style, parentDisplay);
    if (zi !== undefined) record.zi = zi;
    if (element.matches(TOP_LAYER)) Object.assign(record, { top: true, ...backdropOf(element) });

    if (REPLACED.has(element.localName)) {
      const replaced = hasNoBox ? undefined : replacedRecord(element, record);
      return replaced && { record: replaced };
    }
    if (hasNoBox) record.z = true;
    else if (this.#readText(element, style, record)) {
      const floats = this.#regions.floatsIn(element);
      if (record.tx && floats.length === 0 && style.display !== "inline") recordRotation(record, element);
      return floats.length > 0 ? { record, display: style.display, nodes: floats } : { record };
    }
    return { record, display: isContents ? parentDisplay : style.display, nodes: unclipped };
  }

  /** Records an element as a single text if it contains only text. Returns whether it did. */
  #readText(element: Element, style: CSSStyleDeclaration, record: PageRecord): boolean {
    const isText =
      !element.shadowRoot &&
      element.localName !== "slot" &&
      !this.#pseudo.hasAny(element) &&
      this.#paragraphs.holdsOnlyText(element) &&
      !holdsSpacedParts(element) &&
      element.textContent?.trim();
    const paragraph = isText ? this.#paragraphs.read(element, displayedText(element)) : undefined;
    if (!paragraph?.text) return false;
    const range = document.createRange();
    range.selectNodeContents(element);
    const words = range.getBoundingClientRect();
    if (this.#area.excludes(pageBox(words)) || isIndentedOut(words, element, style)) return true;
    const text = paragraph.text.slice(0, MAX_TEXT);
    if (isLetterShape(text, style.fontFamily)) {
      record.k = [this.#letters.add(text, letterStyle(style), pageBox(words))];
      return true;
    }
    const regions = this.#regions.read(element, element.getBoundingClientRect(), paragraph.spans ?? [{ text }]);
    const hasFloats = this.#regions.floatsIn(element).length > 0;
    if (!regions || (hasFloats && regions.length === 0)) return false;
    const [region] = regions;
    const isInBox = region && (hasVisibleBox(style) || isPushedDown(element, region.firstLine));
    if (hasFloats || regions.length > 1 || isInBox) {
      const lines = style.display === "inline" ? lineRecords(record, element, regions) : undefined;
      if (lines) record.z = true;
      record.k = lines ?? this.#regionRecords(regions, element);
      return true;
    }
    record.tx = text;
    record.th = roundTenth(style.writingMode === "horizontal-tb" ? words.height : words.width);
    if (region) narrowToWords(record, words, style);
    if (paragraph.spans) {
      record.sp = paragraph.spans;
      raiseLine(record, element, range);
    }
    if (style.display === "inline") indentFirstLine(record, element, range);
    if (style.display === "table-cell") lowerInCell(record, range, style); // needs the line height from `raiseLine`
    return true;
  }

  /** Records a text node between elements. */
  #wordsRecords(node: Text): PageRecord[] {
    const { parentElement } = node;
    if (parentElement instanceof HTMLDetailsElement && !parentElement.open) return [];
    const text = cleanText(keepsLineBreaks(node) ? node.data : node.data.replaceAll("\n", " ")).slice(0, MAX_TEXT);
    if (!text) return [];
    const range = wordsRange(node);
    const box = range.getBoundingClientRect();
    const words = [{ text }];
    const regions = this.#regions.read(node, box, words);
    const [firstLine = box] = range.getClientRects();
    return this.#regionRecords(regions?.length ? regions : [{ box, firstLine, words }], parentElement);
  }

  #regionRecords(regions: readonly TextRegion[], parent: Element | null): PageRecord[] {
    return regions.flatMap(({ box: rect, firstLine, words }) => {
      const box = pageBox(rect);
      if (isEmpty(rect) || this.#area.excludes(box)) return [];
      this.#area.countRecord();
      const text = { tx: words.map((run) => run.text).join(""), ...(hasLook(words) && { sp: words }) };
      return {
        t: "#text",
        ...box,
        ...text,
        ch: roundTenth(firstLine.height),
        ti: firstLineIndent(parent, firstLine, rect),
      };
    });
  }
}

/** Whether a text is shifted out of its box, such as the name of a logo that only screen readers read. */
function isIndentedOut(words: DOMRect, element: Element, { overflowX }: CSSStyleDeclaration): boolean {
  const { left, right } = element.getBoundingClientRect();
  return overflowX !== "visible" && (words.left >= right || words.right <= left);
}

/** Whether an element is collapsed to a line that hides its content, such as a closed accordion or menu. */
function clipsEverything(element: Element, { width, height }: DOMRect, style: CSSStyleDeclaration): boolean {
  // The `overflow` of the body usually applies to the window, so the body itself clips nothing.
  if (element === document.body || ["contents", "inline"].includes(style.display)) return false;
  return (width < 1 && style.overflowX !== "visible") || (height < 1 && style.overflowY !== "visible");
}

/**
 * Returns a box around an element and the content that overflows it. For example, the current slide of a carousel is in
 * view although the slides' container has moved out of view.
 */
function boxWithContent(element: Element, rect: DOMRect, { overflowX }: CSSStyleDeclaration): PageBox {
  if (overflowX !== "visible") return pageBox(rect);
  const { scrollWidth, scrollHeight } = element;
  const [width, height] = [Math.max(rect.width, scrollWidth), Math.max(rect.height, scrollHeight)];
  return pageBox(new DOMRect(rect.x, rect.y, width, height));
}

/** Returns the descendants that `outer` does not clip, because their containing block is outside of it. */
function unclippedIn(outer: Element): Element[] {
  const found: Element[] = [];
  // Drawings have no `offsetParent`.
  for (const element of outer.querySelectorAll<HTMLElement>(":not(svg)")) {
    if (found.at(-1)?.contains(element)) continue;
    const { position } = getComputedStyle(element);
    if (/absolute|fixed/.test(position) && !outer.contains(element.offsetParent)) found.push(element);
  }
  return found;
}

/** Returns a record for each line of an inline element; undefined if a region has several lines. */
function lineRecords(record: PageRecord, element: Element, regions: readonly TextRegion[]): PageRecord[] | undefined {
  const boxes = [...element.getClientRects()].filter((box) => !isEmpty(box));
  if (boxes.length !== regions.length) return undefined;
  return regions.map(({ firstLine, words }, index) => ({
    ...record,
    ...pageBox(boxes[index] ?? firstLine),
    s: { ...record.s, ...(index > 0 && NO_START), ...(index < regions.length - 1 && NO_END) },
    tx: words.map((run) => run.text).join(""),
    ...(hasLook(words) && { sp: words }),
    th: roundTenth(firstLine.height),
  }));
}

/** If the element is rotated, replaces the measured box by the one that it has without the rotation. */
function recordRotation(record: PageRecord, element: Element): void {
  const rotation = rotationOf(element);
  if (!rotation) return;
  Object.assign(record, rotation.box, { s: { ...record.s, transform: rotation.transform } });
  delete record.th; // The words were measured with the rotation.
}

function hasLook(words: readonly PageSpan[]): boolean {
  return words.some(({ style, href }) => style || href);
}

/** Returns how far the first line of a text is indented because it starts after something else. */
function firstLineIndent(parent: Element | null, firstLine: DOMRect, text: DOMRect): number {
  if (!parent) return 0;
  const { direction, textAlign } = getComputedStyle(parent);
  const isRtl = direction === "rtl";
  if (!["start", "justify", isRtl ? "right" : "left"].includes(textAlign)) return 0;
  return roundTenth(isRtl ? text.right - firstLine.right : firstLine.left - text.left);
}

/**
 * Keeps the lines of an inline element in place if it wraps and starts after other words, such as the link in a text.
 */
function indentFirstLine(record: PageRecord, element: Element, words: Range): void {
  const lines = [...words.getClientRects()].filter((rect) => !isEmpty(rect));
  const [first] = lines;
  const second = first && lines.find((rect) => rect.top > first.bottom - 1);
  if (!second) return;
  record.ti = firstLineIndent(element.parentElement, first, words.getBoundingClientRect());
  // Measure the line height: larger words beside the element can move its second line further down.
  if (lines.length === 2 && record.ti > 0)
    record.s = { ...record.s, "line-height": `${roundTenth(second.top - first.top)}px` };
}

function keepsLineBreaks({ parentElement }: Text): boolean {
  return parentElement !== null && /^(?:pre|break)/.test(getComputedStyle(parentElement).whiteSpace);
}

function narrowToWords(record: PageRecord, words: DOMRect, style: CSSStyleDeclaration): void {
  const [left, right] = [style.paddingLeft, style.paddingRight].map(Number.parseFloat) as [number, number];
  record.x = roundTenth(words.left + scrollX - left);
  record.w = Math.ceil(words.width + left + right) + 1;
}

/** Table cells can place their text in the middle or at the bottom, for which a layer needs padding. */
function lowerInCell(record: PageRecord, words: Range, style: CSSStyleDeclaration): void {
  const [line] = words.getClientRects();
  if (!line) return;
  const lineHeight = Number.parseFloat(record.s?.["line-height"] ?? "") || line.height;
  const lineTop = line.top + scrollY - (lineHeight - line.height) / 2;
  const padding = lineTop - record.y - Number.parseFloat(style.borderTopWidth);
  if (padding < Number.parseFloat(style.paddingTop) + 2) return;
  record.s = { ...record.s, "padding-top": `${roundTenth(padding)}px` };
}

/**
 * On a page, the largest text run of a line determines its height, but in a layer all runs have the same line height.
 * A single line therefore gets the largest line height of its runs. Several lines get the smallest, because no line is
 * lower than that. With the element's own line height, large words in inner elements could overlap.
 */
function raiseLine(record: PageRecord, element: Element, words: Range): void {
  const rects = [...words.getClientRects()].filter((rect) => !isEmpty(rect));
  const isOneLine = Math.max(...rects.map(({ top }) => top)) < Math.min(...rects.map(({ bottom }) => bottom));
  const own = Number.parseFloat(getComputedStyle(element).lineHeight);
  const inner = [...element.querySelectorAll("*")];
  const runs = isOneLine ? inner : [element, ...inner].filter(hasOwnWords);
  const heights = runs.map((run) => Number.parseFloat(getComputedStyle(run).lineHeight)).filter(Number.isFinite);
  const height = isOneLine ? Math.max(...heights) : Math.min(...heights);
  if (height > own && Number.isFinite(height)) record.s = { ...record.s, "line-height": `${height}px` };
}

function hasOwnWords({ childNodes }: Element): boolean {
  return [...childNodes].some((node) => node instanceof Text && node.data.trim());
}

function labelAndLinkOf(element: Element): Pick<PageRecord, "n" | "href"> {
  const label = element.getAttribute("aria-label") || element.getAttribute("title");
  const href = element instanceof HTMLAnchorElement && element.href;
  return { ...(label && { n: label.slice(0, MAX_LABEL) }), ...(href && { href }) };
}

function backdropOf(element: Element): Pick<PageRecord, "bd"> {
  const style = getComputedStyle(element, "::backdrop");
  if (style.display === "none" || !hasVisibleBox(style)) return {};
  const box = pageBox(new DOMRect(0, 0, innerWidth, innerHeight));
  return { bd: { t: "::backdrop", ...box, s: { ...keptStyle(style), position: "fixed" }, k: [] } };
}

function replacedRecord(element: Element, record: PageRecord): PageRecord | undefined {
  switch (element.localName) {
    case "img":
      return pictureRecord(element as HTMLImageElement, record);
    case "svg": {
      if (Math.min(record.w, record.h) < MIN_DRAWING_PX) return undefined;
      const svg = drawingMarkup(element as SVGSVGElement, record);
      if (svg === undefined) return undefined;
      if (svg.length <= MAX_DRAWING_IN_BOARD) return { ...record, svg };
      return { ...record, t: "img", src: `data:image/svg+xml,${encodeURIComponent(svg)}`, alt: "" };
    }
    case "video": {
      const { poster } = element as HTMLVideoElement;
      return poster ? { ...record, t: "img", src: poster, alt: "" } : undefined;
    }
    default:
      return fieldRecord(element as HTMLInputElement, record);
  }
}

function pictureRecord(image: HTMLImageElement, record: PageRecord): PageRecord | undefined {
  const { naturalWidth, naturalHeight } = image;
  const src = image.currentSrc || image.src;
  const isTiny = naturalWidth > 0 && Math.max(naturalWidth, naturalHeight) <= MAX_TRACKING_PX;
  if (record.w < MIN_IMAGE_PX || record.h < MIN_IMAGE_PX || isTiny || TRACKING_ADDRESS.test(src)) return undefined;
  return { ...record, src, alt: image.alt.slice(0, MAX_ALT) };
}

function fieldRecord(
  field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement,
  record: PageRecord,
): PageRecord | undefined {
  if (FIELDS_WITHOUT_TEXT.includes(field.type)) return undefined;
  const placeholder = visiblePlaceholder(field);
  const tx = cleanText(valueShownBy(field) || placeholder).slice(0, MAX_FIELD_TEXT);
  return { ...record, tx, ph: !field.value && !!placeholder };
}

/** Returns the placeholder if it is visible. Fields with a floating label hide it until they get the focus. */
function visiblePlaceholder(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement): string {
  if (field instanceof HTMLSelectElement) return "";
  const style = getComputedStyle(field, "::placeholder");
  return isHidden(style) || isTransparent(style.color) ? "" : field.placeholder;
}

/** The value as displayed in the field. */
function valueShownBy(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement): string {
  if (field instanceof HTMLSelectElement) return field.selectedOptions[0]?.text ?? "";
  if (FIELDS_WITH_HIDDEN_VALUE.includes(field.type)) return "";
  return field.type === "password" ? "•".repeat(field.value.length) : field.value;
}

/** The child nodes that an element renders; for a web component, those of its shadow root. */
function shownChildren(element: Element): Iterable<Node> {
  if (element.shadowRoot) return element.shadowRoot.childNodes;
  if (element instanceof HTMLSlotElement) return element.assignedNodes({ flatten: true });
  return element.childNodes;
}
