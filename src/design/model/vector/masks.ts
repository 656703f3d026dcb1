import { attributeText } from "@shared/design/html/entities";
import type { DesignNode, DesignStyle, DesignVectorPath } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { pxNumber, pxText } from "../css-values";
import { type Axis, DIMENSION_OF, type Size } from "../geometry";
import { constraintPosition } from "../layout/constraints";
import { rotationOf } from "../rotation";
import { fitVectorPaths } from "./fit-paths";
import { cornerRadiiOf } from "./join-shapes";
import { isPainted } from "./vector-nodes";

/** The default in SVG: a sharp corner extends at most this many stroke widths. */
const MITER_LIMIT = 4;

/** A child of a frame. If it is a mask, `members` contains the layers that it clips. */
export interface MaskedChild {
  readonly layer: DesignNode;
  readonly members?: readonly DesignNode[];
}

/**
 * Groups the children of a frame by masks. A visible, absolute mask clips the absolute layers after it, up to the next
 * mask.
 */
export function groupMasks(children: readonly DesignNode[]): MaskedChild[] {
  const groups: MaskedChild[] = [];
  let members: DesignNode[] | undefined;
  for (const layer of children) {
    const isPlaced = layer.style.position === "absolute";
    if (isPlaced && layer.mask && !layer.hidden) {
      members = [];
      groups.push({ layer, members });
    } else if (isPlaced && members) {
      members.push(layer);
    } else {
      groups.push({ layer });
    }
  }
  return groups;
}

/** Returns the style of the element that contains a mask's members; null unless the mask has a size in pixels. */
export function maskStyle(mask: DesignNode, imageSource = mask.src): DesignStyle | null {
  const [width, height] = [pxNumber(mask.style.width), pxNumber(mask.style.height)];
  if (width === null || height === null) return null;
  const size = { width, height };
  const image =
    mask.type === "image" ? { ...size, url: (imageSource ?? "").replaceAll('"', "%22") } : shapeImage(mask, size);
  const [x, y] = [imageStart(mask, "x", size, image), imageStart(mask, "y", size, image)];
  const properties = Object.entries({
    "mask-image": `url("${image.url}")`,
    "mask-size": `${pxText(image.width)} ${pxText(image.height)}`,
    // A percentage in `mask-position` refers to the frame's size minus the image's size.
    "mask-position": `${cssSum(x.percent, x.px + (x.percent / 100) * image.width)} ${cssSum(y.percent, y.px + (y.percent / 100) * image.height)}`,
    "mask-repeat": "no-repeat",
  });
  const prefixed = properties.map(([name, value]) => [`-webkit-${name}`, value]);
  const right = cssSum(100 - x.percent, -x.px - image.width);
  const bottom = cssSum(100 - y.percent, -y.px - image.height);
  return {
    position: "absolute",
    inset: "0",
    ...Object.fromEntries([...properties, ...prefixed]),
    // Without `no-clip`, content outside the frame's box would be cut off.
    "mask-clip": "no-clip",
    // A mask does not limit the area that receives pointer events, but a clip path does.
    "clip-path": `inset(${cssSum(y.percent, y.px)} ${right} ${bottom} ${cssSum(x.percent, x.px)})`,
  };
}

/**
 * Returns the distance from the frame's start to the mask's image, as pixels plus a percentage of the frame's size. The
 * image has the same centre as the mask layer.
 */
function imageStart({ style }: DesignNode, axis: Axis, layer: Size, image: Size) {
  const [length, imageLength] = [layer[DIMENSION_OF[axis]], image[DIMENSION_OF[axis]]];
  const fixed = constraintPosition(style, axis, length, 0);
  const percent = roundTo(constraintPosition(style, axis, length, 100) - fixed);
  return { px: fixed + (length - imageLength) / 2, percent };
}

function cssSum(percent: number, px: number): string {
  return percent === 0 ? pxText(px) : `calc(${percent}% + ${pxText(px)})`;
}

/**
 * Returns an image of the layer's rotated shape. The image has the same centre as the layer, and space for the strokes.
 */
function shapeImage(mask: DesignNode, size: Size): Size & { readonly url: string } {
  const degrees = rotationOf(mask.style.transform);
  const radians = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(radians)), Math.abs(Math.sin(radians))];
  const strokeWidths = (mask.paths ?? []).map(({ stroke, strokeWidth = 1 }) => (isPainted(stroke) ? strokeWidth : 0));
  const room = MITER_LIMIT * Math.max(0, ...strokeWidths);
  const width = roundTo(size.width * cos + size.height * sin + room);
  const height = roundTo(size.width * sin + size.height * cos + room);
  const transform = `translate(${width / 2} ${height / 2}) rotate(${degrees}) translate(${-size.width / 2} ${-size.height / 2})`;
  const markup = svgDocument({ width, height }, {}, `<g transform="${transform}">${shapeMarkup(mask, size)}</g>`);
  return { width, height, url: `data:image/svg+xml,${encodeURIComponent(markup)}` };
}

function shapeMarkup(mask: DesignNode, size: Size): string {
  const toOpaque = (paint: string | undefined) => (isPainted(paint) ? "#000" : undefined);
  if (mask.type === "vector") {
    return vectorSvgMarkup(mask, size, (path) => ({
      ...path,
      fill: toOpaque(path.fill),
      stroke: toOpaque(path.stroke),
    }));
  }
  const radii = cornerRadiiOf(mask, size);
  return `<rect${attributeText({ ...size, rx: radii.x, ry: radii.y, fill: "#000" })}/>`;
}

/** Replaces each mask and its members with a frame that clips them with CSS, for formats without mask layers. */
export function maskGroupsForExport(tree: DesignNode): DesignNode {
  if (!tree.children) return tree;
  const children = groupMasks(tree.children).flatMap(({ layer, members }): DesignNode[] => {
    if (!members) return [maskGroupsForExport(layer)];
    const style = maskStyle(layer);
    const clipped = members.map(maskGroupsForExport);
    if (!style) return clipped;
    return [{ id: `${layer.id}-mask`, type: "frame", name: `${layer.name} mask`, style, children: clipped }];
  });
  return { ...tree, children };
}

type Attributes = Readonly<Record<string, string | number | undefined>>;

/** Returns a standalone SVG document of a vector layer at this size. */
function vectorSvgMarkup(node: DesignNode, size: Size, mapPath = (path: DesignVectorPath) => path): string {
  const { viewBox, paths } = fitVectorPaths(node, size.width, size.height);
  const elements = paths
    .map(mapPath)
    .map((path) => `<path${attributeText({ d: path.d, ...pathPaintAttributes(path) })}/>`);
  return svgDocument(size, { viewBox, overflow: "visible" }, elements.join(""));
}

/** Returns the SVG attributes for a path's paint. Attributes that do not apply are undefined. */
export function pathPaintAttributes(path: DesignVectorPath): Attributes {
  return {
    fill: path.fill ?? "none",
    "fill-rule": path.fillRule,
    ...(isPainted(path.stroke) && {
      stroke: path.stroke,
      "stroke-width": path.strokeWidth ?? 1,
      "stroke-linecap": path.strokeLinecap,
      "stroke-linejoin": path.strokeLinejoin,
      "stroke-dasharray": path.strokeDasharray,
    }),
    opacity: (path.opacity ?? 1) < 1 ? path.opacity : undefined,
  };
}

function svgDocument({ width, height }: Size, attributes: Attributes, content: string): string {
  const size = { width: roundTo(width), height: roundTo(height) };
  return `<svg${attributeText({ xmlns: "http://www.w3.org/2000/svg", ...size, ...attributes })}>${content}</svg>`;
}
