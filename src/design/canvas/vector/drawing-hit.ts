import type { Point } from "../../model/geometry";
import { mapContour, nearestOutlinePoint, pathToAnchors } from "../../model/vector/anchors";
import { parsePathData } from "../../model/vector/parse-path-data";

/** The maximum distance in screen pixels at which a press beside a line hits it. */
const REACH_PX = 6;
/** A drawing that is smaller on the screen, such as an icon, is hit in its whole box. */
const MIN_SIZE_PX = 48;
/** A drawing with more path data is hit in its whole box too, because the check runs for each pointer movement. */
const MAX_PATH_DATA = 1000;

/**
 * Whether a point is in the box of a layer where the layer cannot be seen: beside the drawing of a vector layer, outside
 * the mask, or inside an empty border. Without this check, the box of a diagonal arrow would cover the layers on both
 * sides of the arrow, the box of a round photo those at its corners, and the border of a certificate all of its texts.
 */
export function isBesideDrawing(element: Element, client: Point): boolean {
  const mask = element.closest("[data-mask-group]")?.previousElementSibling;
  if (mask instanceof SVGSVGElement && !isOnShape(mask, client)) return true;
  return isBesidePaths(element, client) || isInsideEmptyBorder(element, client);
}

/** Whether a point is on the area or an outline of a vector layer. */
export function isOnShape(drawing: SVGSVGElement, client: Point): boolean {
  const point = DOMPoint.fromPoint(client).matrixTransform(drawing.getScreenCTM()?.inverse());
  const paths = Array.from(drawing.querySelectorAll("path"));
  return paths.some((path) => path.isPointInFill(point) || path.isPointInStroke(point));
}

function isBesidePaths(element: Element, client: Point): boolean {
  // The target of a press on a painted path is the path itself.
  if (!(element instanceof SVGSVGElement)) return false;
  const { width, height } = element.getBoundingClientRect();
  const toClient = element.getScreenCTM();
  if (!toClient || Math.max(width, height) < MIN_SIZE_PX) return false;

  const data = Array.from(element.querySelectorAll("path"), (path) => path.getAttribute("d") ?? "");
  if (data.join("").length > MAX_PATH_DATA || isOnShape(element, client)) return false;
  const { a, b, c, d, e, f } = toClient;
  const contours = data
    .flatMap((text) => pathToAnchors(parsePathData(text)))
    .map((contour) => mapContour(contour, ({ x, y }) => ({ x: a * x + c * y + e, y: b * x + d * y + f })));
  const nearest = nearestOutlinePoint(contours, client);
  return nearest !== null && nearest.distance > REACH_PX;
}

/** Whether a point is inside an empty frame without a fill, where it covers a text, picture or drawing. */
function isInsideEmptyBorder(element: Element, { x, y }: Point): boolean {
  // Leave out a text that is being edited. While it is empty, a click in it would select the layer below instead.
  const frame = "[data-node]:empty:not(img, [contenteditable])";
  if (!(element instanceof HTMLElement) || !element.matches(frame)) return false;
  const { left, top, right, bottom } = element.getBoundingClientRect();
  if (Math.min(x - left, right - x, y - top, bottom - y) < REACH_PX) return false;
  const { backgroundColor, backgroundImage } = getComputedStyle(element);
  if (backgroundColor !== "rgba(0, 0, 0, 0)" || backgroundImage !== "none") return false;
  return document.elementsFromPoint(x, y).some((hit) => {
    const layer = hit.closest("[data-node]");
    return layer?.matches("img, :not(:empty, :has([data-node]))") && !layer.contains(element);
  });
}

/**
 * Lets the browser's own pointer events beside a drawing pass to the layers below it, until `signal` is aborted. Text
 * editing needs this to place the caret.
 */
export function passEventsBesideDrawings(signal: AbortSignal): void {
  const drawings = new Set<Element>();
  const pass = ({ clientX: x, clientY: y }: PointerEvent) => {
    for (const element of document.elementsFromPoint(x, y))
      if (isBesideDrawing(element, { x, y })) drawings.add(element);
    for (const drawing of drawings) drawing.toggleAttribute("data-passes-events", isBesideDrawing(drawing, { x, y }));
  };
  // Without a movement before it, a press still goes to the drawing, and would end the editing of the text below.
  const placeCaret = (event: PointerEvent) => {
    pass(event);
    const { target, button, clientX: x, clientY: y } = event;
    const text = document.elementFromPoint(x, y);
    const isOnDrawing = button === 0 && target instanceof Element && drawings.has(target);
    if (!isOnDrawing || !(text instanceof HTMLElement && text.isContentEditable)) return;
    const caret = document.caretPositionFromPoint(x, y);
    if (caret) getSelection()?.collapse(caret.offsetNode, caret.offset);
    event.stopPropagation();
  };
  window.addEventListener("pointermove", pass, { signal });
  window.addEventListener("pointerdown", placeCaret, { signal, capture: true });
  signal.addEventListener("abort", () => {
    for (const drawing of drawings) drawing.removeAttribute("data-passes-events");
  });
}
