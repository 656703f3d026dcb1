/*
 * Finds and measures the elements of boards and layers. Results take the zoom, borders, and transforms of a layer and
 * its ancestors into account. "Inner" coordinates are relative to the inside of an element's border. For "client",
 * "surface" and "page" coordinates, see `model/viewport.ts`.
 */
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { cssWords } from "../model/css-values";
import {
  type Box,
  boxAround,
  boxBetween,
  boxContains,
  boxesMeet,
  centerOf,
  endOf,
  moveBox,
  type Point,
  type Size,
  vectorBetween,
} from "../model/geometry";
import { toDegrees } from "../model/rotation";
import { type CanvasViewport, toPageBox } from "../model/viewport";
import { isBesideDrawing, isBesideShape } from "./vector/drawing-hit";

const CANVAS = "[data-design-canvas]";
const BOARD = "[data-design-artboard]";
const LAYER = "[data-node]";

/** A board and its innermost layer at a point; `leaf` is null for the board's own surface. */
export interface CanvasTarget {
  readonly board: string;
  readonly leaf: string | null;
}

export interface Insets {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

/** A layer's box in its positioning parent before transforms, and that parent's inner and outer size. */
export interface MeasuredLayer extends Box {
  readonly parentWidth: number;
  readonly parentHeight: number;
  readonly parentOuterWidth: number;
  readonly parentOuterHeight: number;
}

/** A transformed box: flipped upside down if `isMirrored`, then rotated around its centre by `angle` degrees. */
export interface TurnedBox extends Box {
  readonly angle: number;
  readonly isMirrored: boolean;
}

export function findCanvasElement(): HTMLElement | null {
  return document.querySelector<HTMLElement>(CANVAS);
}

/** Returns a board's element; null while the board is not mounted. */
export function findBoardElement(board: string): Element | null {
  const canvas = findCanvasElement();
  return canvas && findMarked(canvas, "data-design-artboard", board);
}

/**
 * Returns a layer's element; null for a layer that has no box, such as a hidden one. The board is required because
 * layer ids are unique only within a board.
 */
export function findLayerElement(board: string, id: string): Element | null {
  const boardElement = findBoardElement(board);
  const element = boardElement && findMarked(boardElement, "data-node", id);
  return element && element.getClientRects().length > 0 ? element : null;
}

const indexes = new WeakMap<Element, ReadonlyMap<string | null, Element>>();

/**
 * Finds an element by its data attribute. An index is used, because a query would search thousands of layers, and
 * overlays look up elements in every frame of a drag.
 */
function findMarked(scope: Element, attribute: string, id: string): Element | null {
  const known = indexes.get(scope)?.get(id);
  if (known?.isConnected && known.getAttribute(attribute) === id) return known;
  const marked = Array.from(scope.querySelectorAll(`[${attribute}]`));
  const index = new Map(marked.map((element) => [element.getAttribute(attribute), element]));
  indexes.set(scope, index);
  return index.get(id) ?? null;
}

export function targetAt(element: Element): CanvasTarget | null {
  const board = element.closest(BOARD)?.getAttribute("data-design-artboard");
  return board ? { board, leaf: element.closest(LAYER)?.getAttribute("data-node") ?? null } : null;
}

/**
 * Returns the board and layer at a point of the window, ignoring the overlays above them. With `isForNewLayer`, a frame
 * without a fill counts also where another layer can be seen through it: the label of a button on a photo belongs to
 * the button.
 */
export function targetAtPoint(client: Point, isForNewLayer = false): CanvasTarget | null {
  const isBeside = isForNewLayer ? isBesideShape : isBesideDrawing;
  const element = document
    .elementsFromPoint(client.x, client.y)
    .find((hit) => hit.closest(`${CANVAS} ${BOARD}`) && !isBeside(hit, client));
  return element ? targetAt(element) : null;
}

export function clientBoxOf(element: Element): Box {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x, y, width, height };
}

/**
 * Returns the bounding boxes of all layers that match a selector, relative to a container outside the canvas. Layers
 * without a box are left out.
 */
export function layerBoxesIn(container: Element, selector: string): Box[] {
  const origin = clientBoxOf(container);
  return Array.from(container.querySelectorAll(selector), clientBoxOf)
    .filter(({ width, height }) => width > 0 && height > 0)
    .map((box) => ({ ...box, ...vectorBetween(origin, box) }));
}

/** Returns the canvas's box in client coordinates; empty while the canvas is not mounted. */
export function canvasBox(): Box {
  const canvas = findCanvasElement();
  return canvas ? clientBoxOf(canvas) : { x: 0, y: 0, width: 0, height: 0 };
}

/**
 * Returns the largest part of the canvas that the agent's panel does not cover, in surface coordinates. It is above the
 * panel or, if the chat is open in a low window, next to it.
 */
export function freeCanvasArea(): Box {
  const { width, height } = canvasBox();
  const panel = document.querySelector("[data-covers-canvas]");
  const whole = { x: 0, y: 0, width, height };
  if (!panel || width === 0) return whole;
  const cover = surfaceBoxOf(panel);
  const right = endOf(cover, "x");
  const parts = [
    { ...whole, height: Math.max(0, cover.y) },
    { ...whole, width: Math.max(0, cover.x) },
    { ...whole, x: right, width: Math.max(0, width - right) },
  ];
  const shorterSide = (part: Box) => Math.min(part.width, part.height);
  return parts.reduce((best, part) => (shorterSide(part) > shorterSide(best) ? part : best));
}

/** Whether a box in client coordinates is on the canvas, and the agent's panel and toolbar cover no part of it. */
export function isUncovered(client: Box): boolean {
  const covers = [...document.querySelectorAll("[data-covers-canvas], [data-covers-canvas-top]")];
  return boxContains(canvasBox(), client) && !covers.some((cover) => boxesMeet(clientBoxOf(cover), client));
}

/**
 * Returns the centre of the visible part of a frame, in its inner coordinates; the centre of the whole frame if no part
 * is visible.
 */
export function visibleCentreOf(frame: Element): Point {
  const [box, area, canvas] = [clientBoxOf(frame), freeCanvasArea(), canvasBox()];
  const free = moveBox(area, canvas);
  const corner = { x: Math.max(box.x, free.x), y: Math.max(box.y, free.y) };
  const end = { x: Math.min(endOf(box, "x"), endOf(free, "x")), y: Math.min(endOf(box, "y"), endOf(free, "y")) };
  return pointInFrame(frame, centerOf(boxesMeet(box, free) ? boxBetween(corner, end) : box));
}

export function toSurfacePoint(client: Point): Point {
  return vectorBetween(canvasBox(), client);
}

function surfaceBoxOf(element: Element): Box {
  const box = clientBoxOf(element);
  return { ...box, ...toSurfacePoint(box) };
}

export function pageBoxOf(element: Element, viewport: CanvasViewport): Box {
  return toPageBox(surfaceBoxOf(element), viewport);
}

/** Returns the area inside an element's border and padding; null if there is none. */
export function pageContentBoxOf(element: Element, viewport: CanvasViewport): Box | null {
  const box = pageBoxOf(element, viewport);
  const [border, padding] = [bordersOf(element), paddingOf(element)];
  const size = withInsets(withInsets(box, border, -1), padding, -1);
  if (size.width <= 0 || size.height <= 0) return null;
  return { x: box.x + border.left + padding.left, y: box.y + border.top + padding.top, ...size };
}

/** Returns the element's own outline on the surface. For a rotated layer, it is smaller than the bounding box. */
export function turnedBoxOf(element: Element): TurnedBox {
  const bounds = surfaceBoxOf(element);
  const { a, b, c, d } = screenTransformOf(element);
  if (b === 0 && c === 0 && a > 0 && d > 0) return { ...bounds, angle: 0, isMirrored: false };
  const { width, height } = outerSizeOf(element);
  const size = { width: width * Math.hypot(a, b), height: height * Math.hypot(c, d) };
  return { ...boxAround(centerOf(bounds), size), angle: toDegrees(Math.atan2(b, a)), isMirrored: a * d < b * c };
}

/** Returns the layout size including the border, in design pixels and before transforms. */
export function outerSizeOf(element: Element): Size {
  const style = getComputedStyle(element);
  const size = { width: Number.parseFloat(style.width), height: Number.parseFloat(style.height) };
  // An inline element has no computed size, so use the rounded layout size.
  if (element instanceof HTMLElement && (style.display === "inline" || Number.isNaN(size.width + size.height))) {
    return { width: element.offsetWidth, height: element.offsetHeight };
  }
  const extra = sizeOutsideOf(element);
  return { width: size.width + extra.width, height: size.height + extra.height };
}

/**
 * Returns the difference between an element's outer size and its `width` and `height`. It is 0 unless the element has
 * `box-sizing: content-box`.
 */
export function sizeOutsideOf(element: Element): Size {
  const none = { width: 0, height: 0 };
  if (getComputedStyle(element).boxSizing === "border-box") return none;
  return withInsets(withInsets(none, paddingOf(element), 1), bordersOf(element), 1);
}

export function innerSizeOf(element: Element): Size {
  return withInsets(outerSizeOf(element), bordersOf(element), -1);
}

export function paddingOf(element: Element): Insets {
  return readInsets(element, (side) => `padding-${side}`);
}

export function bordersOf(element: Element): Insets {
  return readInsets(element, (side) => `border-${side}-width`);
}

/** Returns the gaps between columns (`x`) and between rows (`y`). */
export function gapsOf(element: Element): Point {
  const { columnGap, rowGap } = getComputedStyle(element);
  return { x: Number.parseFloat(columnGap) || 0, y: Number.parseFloat(rowGap) || 0 };
}

function readInsets(element: Element, property: (side: keyof Insets) => string): Insets {
  const style = getComputedStyle(element);
  const readSide = (side: keyof Insets) => Number.parseFloat(style.getPropertyValue(property(side))) || 0;
  return { top: readSide("top"), right: readSide("right"), bottom: readSide("bottom"), left: readSide("left") };
}

function withInsets({ width, height }: Size, { top, right, bottom, left }: Insets, sign: 1 | -1): Size {
  return { width: width + sign * (left + right), height: height + sign * (top + bottom) };
}

/** Converts a client point to the frame's inner coordinates. */
export function pointInFrame(frame: Element, client: Point): Point {
  // An affine transform maps the centre of a box to the centre of its bounding box.
  const fromCenter = travelConverterOf(frame)(vectorBetween(centerOf(clientBoxOf(frame)), client));
  const { width, height } = outerSizeOf(frame);
  const { left, top } = bordersOf(frame);
  return { x: fromCenter.x + width / 2 - left, y: fromCenter.y + height / 2 - top };
}

/** Converts a point in the frame's inner coordinates to client coordinates. */
export function clientPointOf(frame: Element, { x, y }: Point): Point {
  const { width, height } = outerSizeOf(frame);
  const { left, top } = bordersOf(frame);
  const { a, b, c, d } = screenTransformOf(frame);
  const center = centerOf(clientBoxOf(frame));
  const fromCenter = { x: x + left - width / 2, y: y + top - height / 2 };
  return { x: center.x + a * fromCenter.x + c * fromCenter.y, y: center.y + b * fromCenter.x + d * fromCenter.y };
}

/** Returns a function that converts a distance on screen to the element's own axes and pixels. */
export function travelConverterOf(element: Element): (travel: Point) => Point {
  const { a, b, c, d } = screenTransformOf(element).inverse();
  return ({ x, y }) => ({ x: a * x + c * y, y: b * x + d * y });
}

/**
 * Returns the matrix that converts the coordinates of a vector layer's paths to surface coordinates; null for any other
 * layer.
 */
export function vectorToSurfaceOf(element: Element): DOMMatrix | null {
  const toClient = element instanceof SVGSVGElement ? element.getScreenCTM() : null;
  const { x, y } = canvasBox();
  return toClient && new DOMMatrix().translate(-x, -y).multiply(toClient);
}

/** Returns the element's box in the frame's inner coordinates, before its own transform. */
export function boxInFrame(element: Element, frame: Element): Box {
  const seen = unturnedBoxInFrame(element, frame);
  const center = { x: seen.width / 2, y: seen.height / 2 };
  return moveBox(seen, vectorBetween(ownTransformOf(element).transformPoint(center), center));
}

/**
 * Returns the element's box in the frame's inner coordinates. If the element is rotated, the box has the same centre,
 * but no rotation.
 */
function unturnedBoxInFrame(element: Element, frame: Element): Box {
  return boxAround(pointInFrame(frame, centerOf(clientBoxOf(element))), outerSizeOf(element));
}

/** Returns the box of a layer in its parent, as `unturnedBoxInFrame` does; null for a layer without a box. */
export function boxInParent(board: string, id: string): Box | null {
  const element = findLayerElement(board, id);
  return element?.parentElement ? unturnedBoxInFrame(element, element.parentElement) : null;
}

/** Returns the boxes of layers by id, in the frame's inner coordinates. Layers without a box are left out. */
export function boxesInFrame(board: string, layers: readonly DesignNode[], frame: Element): Map<string, Box> {
  const boxes = new Map<string, Box>();
  for (const { id, style } of layers) {
    const element = findLayerElement(board, id);
    // Measure a centred layer where it is displayed: its `translate` is removed when it joins a layout.
    const measure = style.translate?.includes("-50%") ? unturnedBoxInFrame : boxInFrame;
    if (element) boxes.set(id, measure(element, frame));
  }
  return boxes;
}

/**
 * Measures a layer. `x` and `y` are the values of `left` and `top` at which the layer keeps its place when it becomes
 * absolute.
 */
export function measureElement(element: Element, parent = positioningParentOf(element)): MeasuredLayer {
  // In contrast to `getComputedStyle`, the computed style map keeps "auto". It counts as 0, because that is its effect
  // once the layer is absolute.
  const marginOf = (side: string) => resolveLength(String(element.computedStyleMap().get(`margin-${side}`)), 0);
  const inner = innerSizeOf(parent);
  const outer = outerSizeOf(parent);
  return {
    ...moveBox(boxInFrame(element, parent), { x: -marginOf("left"), y: -marginOf("top") }),
    parentWidth: inner.width,
    parentHeight: inner.height,
    parentOuterWidth: outer.width,
    parentOuterHeight: outer.height,
  };
}

function positioningParentOf(element: Element): Element {
  return containingBlockOf(element.parentElement ?? element, getComputedStyle(element).position === "fixed");
}

export function measureLayer(board: string, id: string): MeasuredLayer | null {
  const element = findLayerElement(board, id);
  return element && measureElement(element);
}

const TEXT_LOOK = ["font-size", "font-weight", "line-height", "letter-spacing", "text-align", "text-transform"];

/** The computed typography of a text layer and of its parent, from which it inherits what it does not set itself. */
export interface TextLook {
  readonly layer: DesignStyle;
  readonly parent: DesignStyle;
}

export function measureTextLook(board: string, id: string): TextLook | null {
  const element = findLayerElement(board, id);
  return element && { layer: textLookOf(element), parent: textLookOf(element.parentElement ?? element) };
}

function textLookOf(element: Element): DesignStyle {
  const style = getComputedStyle(element);
  return Object.fromEntries(TEXT_LOOK.map((property) => [property, style.getPropertyValue(property)]));
}

/** The properties that, unless they are "none", make an element the containing block of its positioned descendants. */
const CONTAINING_PROPERTIES = ["transform", "translate", "rotate", "scale", "perspective", "filter", "backdrop-filter"];

/** Returns the element from which the frame's absolute children are positioned: the frame itself or an ancestor. */
export function containingBlockOf(frame: Element, isFixed = false): Element {
  const style = getComputedStyle(frame);
  const contains =
    (!isFixed && style.position !== "static") ||
    /layout|paint|strict|content/.test(style.contain) ||
    /transform|perspective|filter/.test(style.willChange) ||
    CONTAINING_PROPERTIES.some((property) => style.getPropertyValue(property) !== "none");
  return contains || !frame.parentElement ? frame : containingBlockOf(frame.parentElement, isFixed);
}

/**
 * Returns the combined transforms of the element and its ancestors on the canvas, including the zoom. The translation
 * of the result has no meaning.
 */
function screenTransformOf(element: Element): DOMMatrix {
  const own = ownTransformOf(element);
  const parent = element.parentElement;
  return parent && !parent.matches(CANVAS) ? screenTransformOf(parent).multiply(own) : own;
}

/**
 * Returns the matrix of the element's `translate`, `rotate`, `scale` and `transform`, in the coordinates of its border
 * box.
 */
export function ownTransformOf(element: Element): DOMMatrix {
  const style = getComputedStyle(element);
  const { translate, rotate, scale, transform } = style;
  const isIdentity = [translate, rotate, scale, transform].every((value) => value === "none");
  if (isIdentity || (style.display === "inline" && element instanceof HTMLElement)) return new DOMMatrix();
  const { width, height } = outerSizeOf(element);
  const [originX = 0, originY = 0] = cssWords(style.transformOrigin).map(Number.parseFloat);
  const [shiftX, shiftY] = cssWords(translate);
  const [scaleX = 1, scaleY = scaleX] = scale === "none" ? [] : cssWords(scale).map(Number);
  return new DOMMatrix()
    .translate(originX + resolveLength(shiftX, width), originY + resolveLength(shiftY, height))
    .rotate(Number.parseFloat(rotate) || 0)
    .scale(scaleX, scaleY)
    .multiply(new DOMMatrix(transform))
    .translate(-originX, -originY);
}

/** Converts a computed length to pixels. It can be in pixels, a percentage of `whole`, or a calc() sum of the two. */
function resolveLength(value: string | undefined, whole: number): number {
  const terms = [...(value ?? "").replaceAll(" ", "").matchAll(/(-?[\d.]+(?:e[-+]?\d+)?)(px|%)/g)];
  return terms.reduce((sum, [, amount, unit]) => sum + Number(amount) * (unit === "%" ? whole / 100 : 1), 0);
}
