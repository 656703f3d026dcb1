import { escapeAttribute } from "@shared/design/html/entities";
import type { DesignNode, DesignStyle, DesignVectorPath } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { pxNumber, pxText } from "../css-values";
import type { Size } from "../geometry";
import { fitVectorPaths } from "./fit-paths";
import { cornerRadiusOf } from "./join-shapes";
import { isPainted } from "./vector-nodes";

/** A child of a frame. If it is a mask, `members` are the layers that it clips. */
export interface MaskedChild {
  readonly layer: DesignNode;
  readonly members?: readonly DesignNode[];
}

/** A visible, absolute mask clips the absolute layers after it, up to the next mask. */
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

/** The CSS of the element that holds a mask's members; null unless the mask has a size in pixels. */
export function maskStyle(mask: DesignNode, imageSource = mask.src): DesignStyle | null {
  const [width, height] = [pxNumber(mask.style.width), pxNumber(mask.style.height)];
  if (width === null || height === null) return null;
  const source =
    mask.type === "image"
      ? (imageSource ?? "").replaceAll('"', "%22")
      : `data:image/svg+xml,${encodeURIComponent(maskMarkup(mask, { width, height }))}`;
  const properties = Object.entries({
    "mask-image": `url("${source}")`,
    "mask-size": `${pxText(width)} ${pxText(height)}`,
    "mask-position": [mask.style.left, mask.style.top].map((offset) => pxText(pxNumber(offset) ?? 0)).join(" "),
    "mask-repeat": "no-repeat",
  });
  const prefixed = properties.map(([name, value]) => [`-webkit-${name}`, value]);
  return { position: "absolute", inset: "0", ...Object.fromEntries([...properties, ...prefixed]) };
}

function maskMarkup(mask: DesignNode, size: Size): string {
  const opaque = (paint: string | undefined) => (isPainted(paint) ? "#000" : undefined);
  if (mask.type === "vector") {
    return vectorSvgMarkup(mask, size, (path) => ({ ...path, fill: opaque(path.fill), stroke: opaque(path.stroke) }));
  }
  const rect = attributeText({ ...size, rx: cornerRadiusOf(mask, size), fill: "#000" });
  return svgDocument(size, {}, `<rect${rect}/>`);
}

/** Replaces each mask and its members by a frame that clips them with CSS, for output that has no mask layers. */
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

/** A standalone SVG document of a vector layer at this size. */
export function vectorSvgMarkup(node: DesignNode, size: Size, mapPath = (path: DesignVectorPath) => path): string {
  const { viewBox, paths } = fitVectorPaths(node, size.width, size.height);
  const elements = paths
    .map(mapPath)
    .map((path) => `<path${attributeText({ d: path.d, ...pathPaintAttributes(path) })}/>`);
  return svgDocument(size, { viewBox, overflow: "visible" }, elements.join(""));
}

/** Attributes that do not apply are undefined. */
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

function attributeText(attributes: Attributes): string {
  return Object.entries(attributes)
    .map(([name, value]) => (value === undefined ? "" : ` ${name}="${escapeAttribute(String(value))}"`))
    .join("");
}
