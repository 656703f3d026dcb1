/* Reads the layout and the computed styles of a layer and its descendants from the canvas. */
import type { DesignNode } from "@shared/design/types";
import { withAssetSources } from "../../canvas/asset-variables";
import { findCanvasElement, ownTransformOf } from "../../canvas/measure";
import { splitCssList } from "../../model/css-values";
import type { Box, Size } from "../../model/geometry";
import { cssUrlOf } from "../../model/paint/backgrounds";
import { COPIED_PROPERTIES, LAYER_PROPERTIES, type Look, readLook } from "./computed-look";
import { measureTextLines, type TextLine } from "./text-lines";

/**
 * The measurements of a layer. The box is without transforms, in pixels from the top left corner of the exported layer.
 */
export interface RenderedLayer extends Box {
  readonly look: Look;
  /** The layer's own transform around its position in the export, as the matrix values a, b, c, d, e and f. */
  readonly matrix?: readonly number[];
  /** The size of an image layer's picture in its file. */
  readonly naturalSize?: Size;
  /** The lines of a text layer. */
  readonly lines?: readonly TextLine[];
  /** The boxes behind words with a background of their own, one per line. */
  readonly highlights?: readonly Highlight[];
  /** A copy of the element, for texts that SVG cannot lay out, and for frames with a CSS mask. */
  readonly xhtml?: string;
}

export interface Highlight extends Box {
  readonly color: string;
}

export interface RenderedLayout {
  /** The measurements by layer id. Hidden layers and their descendants are left out. */
  readonly layers: ReadonlyMap<string, RenderedLayer>;
  /** The values of the variables that vector paths use, by name. */
  readonly variables: ReadonlyMap<string, string>;
  /** The sizes of background pictures in their files, by the URL in the computed style. */
  readonly backgroundSizes?: ReadonlyMap<string, Size>;
}

const TRANSFORMS = ["transform", "rotate", "scale", "translate"];
const PLACEMENT = ["position", "left", "top", "right", "bottom", "inset", "margin", ...TRANSFORMS];

export function readRenderedLayers(root: Element, rootLayer: DesignNode): RenderedLayout {
  const layers = new Map<string, RenderedLayer>();
  const variables = new Map<string, string>();
  const elements = layerElements(root);
  const restoreAnimations = showStillAnimations(root);
  const matrices = new Map(Array.from(elements.values(), (element) => [element, ownTransformOf(element)]));
  const restoreTransforms = removeTransforms([...ancestorsOnCanvas(root), ...elements.values()]);
  try {
    const origin = root.getBoundingClientRect();
    const readLayer = (layer: DesignNode, outerLines: readonly string[]) => {
      const element = elements.get(layer.id);
      if (!element || layer.hidden) return;
      const style = getComputedStyle(element);
      if (style.display === "none" || style.visibility === "hidden") return;
      const client = element.getBoundingClientRect();
      const box = { x: client.x - origin.x, y: client.y - origin.y, width: client.width, height: client.height };
      const lines = textLinesOn(style, outerLines);
      const look = { ...readLook(style, LAYER_PROPERTIES), "text-decoration-line": lines.join(" ") || "none" };
      const matrix = element === root ? undefined : moveMatrixToBox(matrices.get(element), box);
      layers.set(layer.id, {
        ...box,
        look,
        ...(matrix && { matrix }),
        ...readContent(layer, element, style, { ...box, look }, origin),
      });
      for (const path of layer.paths ?? []) {
        for (const paint of [path.fill, path.stroke]) {
          const [, name] = /^var\(\s*(--[\w\u0080-\uffff-]+)/.exec(paint ?? "") ?? [];
          if (name && !variables.has(name)) variables.set(name, style.getPropertyValue(name).trim());
        }
      }
      for (const child of layer.children ?? []) readLayer(child, lines);
    };
    readLayer(rootLayer, []);
  } finally {
    restoreTransforms();
    restoreAnimations();
  }
  return { layers, variables };
}

/**
 * Returns the lines through or under the texts of a layer. Those of the frames around it are not part of its computed
 * style, but browsers draw them on all texts in the flow.
 */
function textLinesOn(style: CSSStyleDeclaration, outerLines: readonly string[]): readonly string[] {
  const isInFlow = !/absolute|fixed/.test(style.position) && style.float === "none" && !/^inline-/.test(style.display);
  const own = style.textDecorationLine.split(" ").filter((line) => line !== "none");
  return [...new Set([...(isInFlow ? outerLines : []), ...own])];
}

/** Loads the background pictures that are stored in the design, because browsers do not tell their sizes otherwise. */
export async function readBackgroundSizes({ layers }: RenderedLayout): Promise<ReadonlyMap<string, Size>> {
  const images = Array.from(layers.values()).flatMap(({ look }) => splitCssList(look["background-image"], ","));
  const urls = new Set(images.map(cssUrlOf).filter((url) => url !== null && /^(?:blob|data):/.test(url)));
  const sizes = new Map<string, Size>();
  async function readSize(url: string): Promise<void> {
    const picture = new Image();
    const loaded = new Promise((resolve) => {
      picture.onload = resolve;
      picture.onerror = resolve;
    });
    picture.src = url;
    await loaded;
    const { naturalWidth: width, naturalHeight: height } = picture;
    if (width > 0 && height > 0) sizes.set(url, { width, height });
  }
  await Promise.all(Array.from(urls, (url) => url && readSize(url)));
  return sizes;
}

function layerElements(root: Element): Map<string, Element> {
  const elements = new Map<string, Element>();
  for (const element of [root, ...root.querySelectorAll("[data-node]")]) {
    const id = element.getAttribute("data-node");
    if (id !== null && !elements.has(id)) elements.set(id, element);
  }
  return elements;
}

/**
 * Returns the ancestors inside the canvas. One of them applies the zoom; without its transform, the measurements are
 * the same at every zoom.
 */
function ancestorsOnCanvas(element: Element): Element[] {
  const ancestors: Element[] = [];
  const canvas = findCanvasElement();
  for (let parent = element.parentElement; parent && parent !== canvas; parent = parent.parentElement) {
    ancestors.push(parent);
  }
  return ancestors;
}

/**
 * Shows the end of finite animations and the start of endless ones. Returns the function that restores the animations.
 */
function showStillAnimations(root: Element): () => void {
  const shown = root.getAnimations({ subtree: true }).map((animation) => {
    const time = animation.currentTime;
    const end = Number(animation.effect?.getComputedTiming().endTime ?? 0);
    animation.currentTime = Number.isFinite(end) ? end : 0;
    return { animation, time };
  });
  return () => {
    for (const { animation, time } of shown) animation.currentTime = time;
  };
}

/**
 * Removes the transforms of elements. Returns the function that restores them, which must be called before the browser
 * paints.
 */
function removeTransforms(elements: readonly Element[]): () => void {
  const undo: (() => void)[] = [];
  for (const element of elements) {
    if (!(element instanceof HTMLElement || element instanceof SVGElement)) continue;
    for (const property of TRANSFORMS) {
      const [value, priority] = [element.style.getPropertyValue(property), element.style.getPropertyPriority(property)];
      element.style.setProperty(property, "none", "important");
      undo.push(() => {
        if (value) element.style.setProperty(property, value, priority);
        else element.style.removeProperty(property);
      });
    }
  }
  return () => {
    for (const restore of undo.reverse()) restore();
  };
}

/** Converts a matrix from the element's own coordinates to the position of its box. */
function moveMatrixToBox(own: DOMMatrix | undefined, { x, y }: Box): number[] | undefined {
  if (!own || own.isIdentity) return undefined;
  const { a, b, c, d, e, f } = new DOMMatrix().translate(x, y).multiply(own).translate(-x, -y);
  return [a, b, c, d, e, f];
}

function readContent(
  layer: DesignNode,
  element: Element,
  style: CSSStyleDeclaration,
  box: RenderedLayer,
  origin: DOMRect,
) {
  // Imported websites have icons that are a plain colour in the shape of a CSS mask.
  const isMaskedIcon = !layer.children?.length && (style.getPropertyValue("mask-image") || "none") !== "none";
  if (layer.type === "frame" && isMaskedIcon) return { xhtml: copyElement(element, style, box) };
  if (element instanceof HTMLImageElement && element.naturalWidth > 0 && element.naturalHeight > 0) {
    return { naturalSize: { width: element.naturalWidth, height: element.naturalHeight } };
  }
  if (layer.type !== "text") return undefined;
  return needsCopy(style)
    ? { xhtml: copyElement(element, style, box) }
    : { lines: measureTextLines(element, origin), highlights: measureHighlights(element, origin) };
}

function measureHighlights(element: Element, origin: DOMRect): Highlight[] {
  return Array.from(element.querySelectorAll("span")).flatMap((run) => {
    const color = getComputedStyle(run).backgroundColor;
    return Array.from(run.getClientRects(), ({ x, y, width, height }) => {
      return { x: x - origin.x, y: y - origin.y, width, height, color };
    });
  });
}

/** Whether a text needs a copy of its HTML element, because SVG text cannot be truncated or vertical. */
function needsCopy(style: CSSStyleDeclaration): boolean {
  const lineClamp = style.getPropertyValue("-webkit-line-clamp") || "none";
  return style.writingMode !== "horizontal-tb" || lineClamp !== "none" || style.textOverflow === "ellipsis";
}

function copyElement(element: Element, style: CSSStyleDeclaration, { width, height, look }: RenderedLayer): string {
  const copy = element.cloneNode(true);
  if (!(copy instanceof HTMLElement)) return "";
  for (const [property, value] of Object.entries(readLook(style, COPIED_PROPERTIES))) {
    copy.style.setProperty(property, withAssetSources(value));
  }
  copy.style.setProperty("text-decoration-line", look["text-decoration-line"] ?? "none");
  // The SVG group around the copy already applies the position and the opacity.
  for (const property of [...PLACEMENT, "opacity"]) copy.style.removeProperty(property);
  Object.assign(copy.style, { width: `${width}px`, height: `${height}px`, margin: "0", boxSizing: "border-box" });
  return new XMLSerializer().serializeToString(copy);
}
