/*
 * Converts the records of a page to the layers of an artboard. No layout is computed: each layer is placed where the
 * page had it. A box that is neither visible itself nor forms a stacking context gets no layer, and its children are
 * added to the enclosing frame.
 */

import { NODE_TAGS } from "@shared/design/artboard";
import { MAX_NODES } from "@shared/design/limits";
import type { DesignNode, DesignNodeInput, DesignStyle } from "@shared/design/types";
import type { WebsiteImport } from "@shared/design/website-import";
import {
  backgroundStyle,
  bordersOf,
  boxStyle,
  centredLineStyle,
  hasVisibleBox,
  imageSource,
  isLineField,
  isOneLine,
  isPositioned,
  isVertical,
  keepsSpaces,
  lineOverhang,
  numberOf,
  paddingStyle,
  px,
  textStyle,
  transparentBorders,
  withLineThrough,
  withTextFill,
} from "./layer-style";
import type { PageBox } from "./page-snapshot";
import { type ReadRecord, readRecord, readSnapshot } from "./read-record";

/** The tallest part of a page that is imported, in CSS pixels. */
export const SNAPSHOT_MAX_HEIGHT = 6000;

interface Limits {
  readonly maxHeight?: number;
  readonly maxNodes?: number;
}

interface PageArtboard extends Omit<WebsiteImport, "tree" | "missing"> {
  /** The artboard's tree, before normalisation. */
  readonly tree: DesignNodeInput;
}

/**
 * The maximum nesting depth of frames; deeper content is added to the innermost frame. The design format allows 40
 * levels.
 */
const MAX_FRAME_DEPTH = 30;
const MAX_Z_INDEX = 2_147_483_647;
const MAX_TITLE = 80;
const MAX_NAME = 60;
const MAX_TEXT_NAME = 40;
const MAX_HREF = 2000;
/** Layers count as overlapping only if they do so by more than this number of pixels. */
const TOLERANCE = 2;
/** Extra width, in pixels, in case the board's font is slightly wider. */
const SPARE_WIDTH = 2;

const NAMES: Readonly<Record<string, string>> = {
  header: "Header",
  nav: "Navigation",
  footer: "Footer",
  main: "Main",
  section: "Section",
  aside: "Sidebar",
  article: "Article",
  form: "Form",
  ul: "List",
  ol: "List",
  li: "List item",
  button: "Button",
  a: "Link",
  figure: "Figure",
  "::before": "::before",
  "::after": "::after",
};

interface Layer extends DesignNodeInput {
  readonly style: DesignStyle;
  readonly children?: Layer[];
}

/** The position in the board's tree where a record's layers are added. */
interface Place {
  readonly into: Layer[];
  /** The page coordinates of the origin of the frame's content. */
  readonly x: number;
  readonly y: number;
  /** The width of the frame without its borders. */
  readonly width: number;
  readonly depth: number;
  /** The computed style of the parent element, which text between elements inherits. */
  readonly inherited: ReadRecord["s"];
  /** Whether an ancestor was moved to the top level of the board. */
  readonly isLifted?: boolean;
  /** The z-index inherited from a wrapper that has no layer of its own. */
  readonly zIndex?: number;
  /** The sort key of the positioned wrapper around the layers, if it has no layer of its own. */
  readonly paintKey: PaintKey;
}

/**
 * A sort key for the painting order, compared number by number. Its last two numbers are the level (the z-index, if
 * there is one) and the order on the page. For layers in a positioned wrapper, the wrapper's key comes before them.
 */
type PaintKey = readonly number[];

/** The level of the normal flow, above negative z-indexes. */
const FLOW = 0;
/** The level of positioned elements without a z-index, below positive ones. */
const POSITIONED = 0.5;

interface Paint {
  readonly key: PaintKey;
  /** The position on the page. */
  readonly box: PageBox;
}

export function snapshotToArtboard(
  raw: unknown,
  { maxHeight = SNAPSHOT_MAX_HEIGHT, maxNodes = MAX_NODES }: Limits = {},
): PageArtboard {
  const snapshot = readSnapshot(raw);
  const body = readRecord(snapshot?.root);
  if (!snapshot || !body) throw new Error("That page had nothing to import");
  const width = Math.max(1, Math.round(snapshot.width || 1440));
  const height = Math.max(1, Math.min(maxHeight, Math.round(snapshot.height || 900)));
  const title = snapshot.title.trim() || hostOf(snapshot.url) || "Website";
  const conversion = new Conversion({ width, height, maxNodes });
  const children = conversion.convert(body);
  const tree = {
    id: "root",
    type: "frame",
    name: title.slice(0, MAX_TITLE),
    style: {
      position: "relative",
      "z-index": "0", // Layers with a negative z-index must stay above the background of the board.
      width: "100%",
      height: "100%",
      overflow: "hidden",
      "background-color": snapshot.background || "#ffffff",
      ...backgroundStyle(body.s),
      ...(snapshot.font && { "font-family": snapshot.font }),
      ...(snapshot.color && { color: snapshot.color }),
    },
    children,
  } as const;
  const { nodes, truncated } = conversion;
  return { tree, width, height, title, nodes, truncated, cut: snapshot.fullHeight > height };
}

function hostOf(url: string): string {
  return URL.canParse(url) ? new URL(url).hostname.replace(/^www\./, "") : "";
}

class Conversion {
  readonly #width: number;
  readonly #height: number;
  readonly #maxNodes: number;
  /**
   * Records with `position: fixed` or similar. They are added at the top level of the board, above the normal flow and
   * outside clipping frames.
   */
  readonly #fixed: ReadRecord[] = [];
  readonly #topLayer: ReadRecord[] = [];
  /** A stack of records to convert. It replaces recursion, because a deeply nested page would exceed the call stack. */
  readonly #open: { readonly raw: unknown; readonly place: Place }[] = [];
  readonly #paints = new Map<Layer, Paint>();
  #largestZIndex = 0;
  #topLayerZIndex: number | undefined;
  nodes = 1;
  truncated = false;

  constructor(limits: { readonly width: number; readonly height: number; readonly maxNodes: number }) {
    this.#width = limits.width;
    this.#height = limits.height;
    this.#maxNodes = limits.maxNodes;
  }

  /** Returns the layers of the board's root, in painting order. */
  convert(body: ReadRecord): Layer[] {
    const layers: Layer[] = [];
    const place: Place = { into: layers, x: 0, y: 0, width: this.#width, depth: 1, inherited: body.s, paintKey: [] };
    this.#addAll(body.k, place);
    // Remove the background colour, because the root frame already has it.
    if (body.tx) this.#addAll([{ ...body, s: { ...body.s, "background-color": "transparent" } }], place);

    const lifted = { ...place, isLifted: true };
    this.#addAll(this.#fixed, lifted);
    this.#topLayerZIndex = Math.min(this.#largestZIndex + 1, MAX_Z_INDEX);
    for (const record of this.#topLayer) {
      const backdrop = readRecord(record.bd);
      this.#addAll([backdrop && { ...backdrop, top: true }, record], lifted);
    }
    this.#sort(layers);
    return layers;
  }

  #addAll(records: readonly unknown[], place: Place): void {
    this.#enqueue(records, place);
    for (let next = this.#open.pop(); next; next = this.#open.pop()) {
      const record = readRecord(next.raw);
      if (!record) continue;
      const { inherited } = next.place;
      const style = withLineThrough(withTextFill(record.s, inherited), inherited);
      this.#addLayersOf({ ...record, s: style }, next.place);
    }
  }

  #enqueue(records: readonly unknown[], place: Place): void {
    for (const raw of records.toReversed()) this.#open.push({ raw, place });
  }

  #addLayersOf(record: ReadRecord, place: Place): void {
    if (this.nodes >= this.#maxNodes) {
      this.truncated = true;
      return;
    }
    if (record.top && this.#topLayerZIndex === undefined) this.#topLayer.push(record);
    else if (!place.isLifted && record.s.position === "fixed") this.#fixed.push(record);
    else if (record.t === "#text") this.#addWords(record, place);
    else if (record.t === "img" || record.t === "svg") this.#addPicture(record, place);
    else if (record.tx) this.#addText(record, place);
    else this.#addBox(record, place);
  }

  #addWords(record: ReadRecord, place: Place): void {
    const { tx: text, sp: spans, w, h, ch, ti: indent } = record;
    const { inherited } = place;
    if (!text || this.#isOutside(record)) return;
    // Start the layer at the top of the line: the record's box covers only the glyphs, which can also exceed the line.
    const lineHeight = numberOf(inherited["line-height"]);
    const isHorizontal = !isVertical(inherited);
    const rise = isHorizontal && ch > 0 && lineHeight > 0 ? (lineHeight - ch) / 2 : 0;
    this.#positionLayer(record, place, {
      type: "text",
      name: text.slice(0, MAX_TEXT_NAME),
      text,
      spans,
      style: {
        ...positionOf({ ...record, y: record.y - rise }, place),
        width: `${Math.ceil(w) + SPARE_WIDTH}px`,
        margin: "0",
        ...textStyle(inherited, record.ls),
        ...(indent > 0 && { "text-indent": `${indent}px` }),
        ...(isOneLine({ text, height: isHorizontal ? h : w }, inherited) && { "white-space": "nowrap" }),
      },
    });
  }

  #addPicture(record: ReadRecord, place: Place): void {
    const { t, s, svg, alt, n } = record;
    const isDrawing = t === "svg";
    const src = isDrawing ? svg && `data:image/svg+xml,${encodeURIComponent(svg)}` : imageSource(record.src);
    if (!src || this.#isOutside(record)) return;
    const fit = s["object-fit"];
    const position = s["object-position"];
    this.#positionLayer(record, place, {
      type: "image",
      name: (isDrawing ? n || "Icon" : alt || n || "Image").slice(0, MAX_NAME),
      src,
      alt,
      style: {
        ...positionOf(record, place),
        ...sizeOf(record),
        // By default, boards shrink images to the width of their frame.
        ...(record.w > place.width && { "max-width": "none" }),
        ...boxStyle(s),
        ...paddingStyle(s),
        ...(!isDrawing && fit && fit !== "fill" && { "object-fit": fit }),
        ...(!isDrawing && position && position !== "50% 50%" && { "object-position": position }),
      },
    });
  }

  #addText(record: ReadRecord, place: Place): void {
    const { t, s, tx: text, sp: spans } = record;
    if (this.#isOutside(record)) return;
    const [size, before, after] = isVertical(s) ? [record.w, "left", "right"] : [record.h, "top", "bottom"];
    const wordsHeight = record.th || size - numberOf(s[`padding-${before}`]) - numberOf(s[`padding-${after}`]);
    const isWrapped = record.ti > 0;
    const isLine = !isWrapped && (isLineField(record) || isOneLine({ text, height: wordsHeight }, s));
    const overhang = isLine || hasVisibleBox(s) ? 0 : lineOverhang(record);
    this.#positionLayer(record, place, {
      type: "text",
      name: text.slice(0, MAX_TEXT_NAME),
      tag: tagOf(record),
      href: linkOf(record),
      text,
      spans: spans?.map((span) => span.text).join("") === text ? spans : undefined,
      style: {
        ...positionOf({ ...record, y: record.y - overhang / 2 }, place),
        ...sizeOf({ ...record, h: record.h + overhang }),
        ...elementReset(record),
        ...boxStyle(s),
        ...textStyle(s, record.ls),
        ...(isWrapped && { "text-indent": `${record.ti}px` }),
        ...paddingStyle(s),
        ...flexStyle(s),
        ...gridStyle(s),
        ...(record.ph && s.color && { color: fadedColor(s.color) }),
        ...(t === "a" && (s["text-decoration-line"] ?? "none") === "none" && { "text-decoration-line": "none" }),
        // Round up, because a slightly narrower layer could break the line earlier.
        ...(isLine
          ? { "white-space": keepsSpaces(s) ? "pre" : "nowrap", ...centredLineStyle(record) }
          : {
              width: `${Math.ceil(record.w) + (isWrapped ? SPARE_WIDTH : 0)}px`,
              ...(s["text-wrap"] === "balance" && { "text-wrap": "balance" }),
            }),
      },
    });
  }

  #addBox(record: ReadRecord, place: Place): void {
    const { s } = record;
    const { depth } = place;
    const isLifted = place.isLifted || record.top || s.position === "fixed";
    const inside: Place = { ...place, inherited: s, isLifted };
    const isDrawn = hasVisibleBox(s);
    const isStack = zIndexOf(record) !== undefined || record.top;
    const isOutside = this.#isOutside(record);
    const isFlat = record.z || isOutside || !(isDrawn || isStack) || depth >= MAX_FRAME_DEPTH;
    if (!isFlat) {
      const children: Layer[] = [];
      const frame = { ...this.#createFrame(record, place), tag: tagOf(record), href: linkOf(record), children };
      this.#positionLayer(record, place, frame);
      const borders = bordersOf(s);
      const origin = { x: record.x + borders.left, y: record.y + borders.top };
      const width = record.w - borders.left - borders.right;
      const content = { into: children, depth: depth + 1, zIndex: undefined, paintKey: [] };
      this.#enqueue(record.k, { ...inside, ...origin, width, ...content });
      return;
    }
    if (!record.z && isDrawn && !isOutside) {
      this.#positionLayer(record, place, { ...this.#createFrame(record, place), children: [] });
    }
    const paintKey = !record.z && isPositioned(s) ? this.#paintKey(record, undefined, place) : place.paintKey;
    this.#enqueue(record.k, { ...inside, zIndex: this.#paintZIndex(record, place), paintKey });
  }

  #createFrame(record: ReadRecord, place: Place): Layer & { readonly type: "frame" } {
    return {
      type: "frame",
      name: nameOf(record),
      style: {
        ...{ ...positionOf(record, place), ...sizeOf(record), ...elementReset(record) },
        ...{ ...boxStyle(record.s), ...transparentBorders(record) },
      },
    };
  }

  #isOutside({ x, y, w, h }: ReadRecord): boolean {
    return y >= this.#height || y + h <= 0 || x >= this.#width || x + w <= 0;
  }

  /** Adds a layer to its frame and assigns its id and painting order. */
  #positionLayer(record: ReadRecord, place: Place, layer: Layer): void {
    const zIndex = this.#paintZIndex(record, place);
    const id = `${layer.type}-${(this.nodes - 1).toString(36)}`;
    const style = zIndex === undefined ? layer.style : { ...layer.style, "z-index": `${zIndex}` };
    const placed = { id, ...layer, style };
    this.#paints.set(placed, { key: this.#paintKey(record, zIndex, place), box: record });
    this.nodes++;
    place.into.push(placed);
  }

  #paintZIndex(record: ReadRecord, place: Place): number | undefined {
    if (record.top) return this.#topLayerZIndex;
    const own = zIndexOf(record);
    if (own !== undefined) this.#largestZIndex = Math.max(this.#largestZIndex, own);
    return own ?? place.zIndex;
  }

  #paintKey(record: ReadRecord, zIndex: number | undefined, place: Place): PaintKey {
    if (record.top) return [Number.POSITIVE_INFINITY, this.nodes];
    if (zIndex) return [zIndex, this.nodes];
    return [...place.paintKey, zIndex === 0 || isPositioned(record.s) ? POSITIONED : FLOW, this.nodes];
  }

  #sort(layers: Layer[]): void {
    for (const { children } of layers) if (children) this.#sort(children);
    layers.sort((first, second) => compareKeys(this.#paintOf(first).key, this.#paintOf(second).key));
    // Starts with the topmost frame. Otherwise, a frame that moves later could cover one that has moved before.
    for (const frame of layers.toReversed()) this.#moveAboveCovering(frame, layers);
  }

  /**
   * Moves a frame of the normal flow above the layers beside it that would cover its positioned content. Browsers paint
   * such content above the normal flow, independently of the frame.
   */
  #moveAboveCovering(frame: Layer, layers: Layer[]): void {
    const { key, box } = this.#paintOf(frame);
    if (!frame.children || key.at(-2) !== FLOW) return;
    const content = frame.children
      .map((child) => this.#paintOf(child))
      .filter(({ key: [level = FLOW] }) => level > FLOW);
    if (content.length === 0) return;
    const covers = (other: Paint, own: Paint) =>
      overlaps(other.box, own.box) && compareKeys(other.key, [...key.slice(0, -2), ...own.key]) < 0;
    const index = layers.indexOf(frame);
    let target = index;
    for (const [offset, layer] of layers.slice(index + 1).entries()) {
      const other = this.#paintOf(layer);
      if (overlaps(other.box, box)) break; // The frame itself must stay below this layer.
      if (content.some((own) => covers(other, own))) target = index + 1 + offset;
    }
    layers.splice(target, 0, ...layers.splice(index, 1));
  }

  #paintOf(layer: Layer): Paint {
    return this.#paints.get(layer) ?? { key: [], box: { x: 0, y: 0, w: 0, h: 0 } };
  }
}

function compareKeys(a: PaintKey, b: PaintKey): number {
  const index = a.findIndex((value, at) => value !== b[at]);
  return (a[index] ?? 0) - (b[index] ?? 0);
}

function overlaps(a: PageBox, b: PageBox): boolean {
  const width = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
  return Math.min(width, height) > TOLERANCE;
}

function zIndexOf({ zi, s }: ReadRecord): number | undefined {
  if (zi !== undefined) return zi;
  const index = isPositioned(s) ? Number.parseInt(s["z-index"] ?? "", 10) : Number.NaN;
  return Number.isFinite(index) ? index : undefined;
}

/** Returns the colour of a placeholder. The layer itself stays opaque, because it also has the field's background. */
function fadedColor(color: string): string {
  return /^rgba|\//.test(color) ? color : color.replaceAll(",", "").replace(/\)$/, " / 0.6)");
}

function positionOf({ x, y }: { readonly x: number; readonly y: number }, place: Place): DesignStyle {
  return { position: "absolute", left: px(x - place.x), top: px(y - place.y) };
}

function sizeOf({ w, h }: ReadRecord): DesignStyle {
  return { width: px(w), height: px(h) };
}

/** Replaces the browser's default styles of an element. */
function elementReset({ t }: ReadRecord): DesignStyle {
  const isList = ["ul", "ol", "li"].includes(t);
  return {
    ...{ "box-sizing": "border-box", margin: "0" },
    ...(isList && { "list-style": "none" }),
    ...(t === "button" && { "text-align": "left" }),
  };
}

function flexStyle(s: ReadRecord["s"]): DesignStyle {
  if (!s.display?.includes("flex")) return {};
  const style: Record<string, string> = { display: "flex" };
  for (const name of ["align-items", "justify-content"]) if (s[name] && s[name] !== "normal") style[name] = s[name];
  return style;
}

/** Places the text of a grid container, which is its only item, with a flex layout. */
function gridStyle(s: ReadRecord["s"]): DesignStyle {
  if (!s.display?.includes("grid")) return {};
  const firstSet = (...names: string[]) =>
    names.map((name) => s[name]).find((value) => !/^(?:normal|legacy|stretch)?$/.test(value ?? ""));
  const vertical = firstSet("align-items", "align-content");
  const horizontal = firstSet("justify-items", "justify-content");
  if (!vertical && !horizontal) return {};
  return {
    ...{ display: "flex", "align-items": vertical ?? "start" },
    "justify-content": horizontal ?? s["text-align"] ?? "start",
  };
}

function nameOf({ n, t }: ReadRecord): string {
  if (n) return n.slice(0, MAX_NAME);
  return /^h[1-6]$/.test(t) ? "Heading" : (NAMES[t] ?? "Frame");
}

function tagOf({ t }: ReadRecord): DesignNode["tag"] {
  return t === "div" || t === "span" ? undefined : NODE_TAGS.find((tag) => tag === t);
}

function linkOf({ t, href }: ReadRecord): string | undefined {
  return t === "a" && href && /^(?:https?|mailto):/i.test(href) ? href.slice(0, MAX_HREF) : undefined;
}
