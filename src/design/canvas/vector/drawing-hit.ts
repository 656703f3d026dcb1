import { boxContains, growBox, type Point } from "../../model/geometry";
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
 * the mask, or inside a border. Without this check, the box of a diagonal arrow would cover the layers on both sides of
 * the arrow, the box of a round photo those at its corners, and the border of a certificate all layers in it.
 */
export function isBesideDrawing(element: Element, client: Point): boolean {
  return isBesideShape(element, client) || isInsideBorder(element, client);
}

/** Like `isBesideDrawing`, but the inside of a border counts as part of the layer. */
export function isBesideShape(element: Element, client: Point): boolean {
  const mask = element.closest("[data-mask-group]")?.previousElementSibling;
  return (mask instanceof SVGSVGElement && !isOnShape(mask, client)) || isBesidePaths(element, client);
}

/** Whether a point is on the area or an outline of a vector layer. With `isPainted`, areas without a fill don't count. */
export function isOnShape(drawing: SVGSVGElement, client: Point, isPainted = false): boolean {
  const point = DOMPoint.fromPoint(client).matrixTransform(drawing.getScreenCTM()?.inverse());
  const paths = Array.from(drawing.querySelectorAll("path"));
  const hasArea = (path: SVGPathElement) => !isPainted || path.style.fill !== "none";
  return paths.some((path) => (hasArea(path) && path.isPointInFill(point)) || path.isPointInStroke(point));
}

function isBesidePaths(element: Element, client: Point, isPainted = false): boolean {
  // The target of a press on a painted path is the path itself.
  if (!(element instanceof SVGSVGElement)) return false;
  const { width, height } = element.getBoundingClientRect();
  const toClient = element.getScreenCTM();
  if (!toClient || Math.max(width, height) < MIN_SIZE_PX) return false;

  const data = Array.from(element.querySelectorAll("path"), (path) => path.getAttribute("d") ?? "");
  if (data.join("").length > MAX_PATH_DATA || isOnShape(element, client, isPainted)) return false;
  const { a, b, c, d, e, f } = toClient;
  const contours = data
    .flatMap((text) => pathToAnchors(parsePathData(text)))
    .map((contour) => mapContour(contour, ({ x, y }) => ({ x: a * x + c * y + e, y: b * x + d * y + f })));
  const nearest = nearestOutlinePoint(contours, client);
  return nearest !== null && nearest.distance > REACH_PX;
}

/**
 * Whether a point is inside a frame or drawing without a fill, such as the ring around a monogram, and another layer can
 * be seen there below it. A frame with layers but no border is left out: a press between the layers of a row selects
 * the row.
 */
function isInsideBorder(element: Element, client: Point): boolean {
  if (!isInsideFrame(element, client) && !isBesidePaths(element, client, true)) return false;
  const { x, y } = client;
  const isEmpty = element.matches(":empty");
  const box = element.getBoundingClientRect();
  const hits = document.elementsFromPoint(x, y);
  for (const hit of hits.slice(hits.indexOf(element) + 1)) {
    if (isBesideShape(hit, client)) continue;
    const layer = hit.closest("[data-node]");
    if (layer && !layer.contains(element)) {
      const isContent = layer.matches("img, :not(:empty, :has([data-node]))");
      // A layer that fills the whole frame is its background, such as the photo below a button: a click must select the
      // button. An empty border is different, because it may only decorate the photo or text below it.
      const isBackground = !(isEmpty && isContent) && boxContains(growBox(layer.getBoundingClientRect(), 1), box);
      if (!isBackground && (isContent || hasFill(layer) || layer.clientTop > 0)) return true;
    }
    if (hasFill(hit)) return false; // It hides everything below it.
  }
  return false;
}

/** Whether a point is inside the border of a frame without a fill. */
function isInsideFrame(element: Element, { x, y }: Point): boolean {
  // Leave out a text that is being edited. While it is empty, a click in it would select the layer below instead.
  const frame = "[data-node]:is(:empty, :has([data-node])):not([contenteditable])";
  if (!(element instanceof HTMLElement) || !element.matches(frame) || hasFill(element)) return false;
  if (!element.matches(":empty") && element.clientTop === 0) return false;
  const box = element.getBoundingClientRect();
  const reach = Math.max(REACH_PX, (element.clientTop * box.width) / element.offsetWidth);
  return Math.min(x - box.left, box.right - x, y - box.top, box.bottom - y) >= reach;
}

function hasFill(element: Element): boolean {
  const { backgroundColor, backgroundImage } = getComputedStyle(element);
  return element.matches("img") || backgroundColor !== "rgba(0, 0, 0, 0)" || backgroundImage !== "none";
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
