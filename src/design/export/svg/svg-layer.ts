import type { DesignNode, DesignVectorPath } from "@shared/design/types";
import { leadingNumber, pxNumber } from "../../model/css-values";
import { fitVectorPaths } from "../../model/vector/fit-paths";
import { groupMasks, maskStyle } from "../../model/vector/masks";
import { isPainted } from "../../model/vector/vector-nodes";
import type { Look } from "../measure/computed-look";
import type { Highlight, RenderedLayer } from "../measure/rendered-layers";
import {
  borderBoxOf,
  boxAttributes,
  insetBoxRadii,
  paddingBoxOf,
  paddingWidths,
  type RoundedBox,
  roundedRectSvg,
} from "./rounded-box";
import { addClipPath, backgroundAspect, boxBackgroundSvg, imageSvg } from "./svg-background";
import type { SvgDefinitions } from "./svg-definitions";
import { bordersSvg, boxShadowsSvg, groupAttributes, withTransform } from "./svg-effects";
import { type SvgAttributes, svgElement, svgGroup, svgNumber, svgPaintAttribute } from "./svg-text";
import { isClippedToText, textSvg } from "./svg-text-layer";

/** Returns the markup of a layer with its content; undefined if nothing is visible. */
export function layerSvg(layer: DesignNode, definitions: SvgDefinitions): string | undefined {
  const rendered = definitions.layout.layers.get(layer.id);
  // A mask itself is invisible.
  if (!rendered || layer.hidden || layer.mask) return undefined;
  if (rendered.xhtml) {
    return svgElement("g", groupAttributes(rendered, definitions), foreignObjectSvg(rendered));
  }
  const { look } = rendered;
  const border = borderBoxOf(rendered);
  const hasBackground = !(layer.type === "text" && isClippedToText(look));
  const items = [
    ...boxShadowsSvg(look, border, definitions, "outside"),
    ...(hasBackground ? boxBackgroundSvg(layer, look, border, definitions) : []),
    ...boxShadowsSvg(look, border, definitions, "inside"),
    ...bordersSvg(look, border, definitions),
    ...(rendered.highlights ?? []).flatMap(highlightSvg),
    contentSvg(layer, rendered, border, definitions),
  ].filter((item) => item !== undefined);
  if (items.length === 0) return undefined;
  // Create the id only now, so that layers without visible content do not take one.
  const id = definitions.layerId(layer.name);
  return svgGroup({ id, "data-name": layer.name, ...groupAttributes(rendered, definitions) }, items);
}

function highlightSvg({ color, ...box }: Highlight): string[] {
  const fill = svgPaintAttribute("fill", color);
  return fill ? [svgElement("rect", { ...boxAttributes(box), ...fill })] : [];
}

function foreignObjectSvg({ xhtml, ...box }: RenderedLayer): string {
  return svgElement("foreignObject", boxAttributes(box), xhtml);
}

function contentSvg(
  layer: DesignNode,
  rendered: RenderedLayer,
  border: RoundedBox,
  definitions: SvgDefinitions,
): string | undefined {
  const { look } = rendered;
  switch (layer.type) {
    case "text": {
      const text = textSvg(layer, rendered, border, definitions);
      const area = paddingBoxOf(border, look);
      const isCut = rendered.lines?.some(
        ({ right, baseline }) => baseline > area.y + area.height || right > area.x + area.width + 1,
      );
      return text && isCut && clipsContent(look) ? clippedSvg(area, [text], definitions) : text;
    }
    case "vector":
      return vectorSvg(layer, rendered, definitions);
    case "image": {
      if (!layer.src) return undefined;
      const content = insetBoxRadii(paddingBoxOf(border, look), paddingWidths(look));
      const aspect = backgroundAspect(look["object-fit"], look["object-position"]);
      return imageSvg(layer.src, content, content, aspect, definitions, rendered.naturalSize);
    }
    case "frame": {
      const area = paddingBoxOf(border, look);
      const children = childrenSvg(layer, area, definitions);
      if (children.length === 0) return undefined;
      return clipsContent(look) ? clippedSvg(area, children, definitions) : children.join("\n");
    }
  }
}

function clipsContent(look: Look): boolean {
  return [look["overflow-x"], look["overflow-y"]].some((value) => value !== "visible");
}

function clippedSvg(area: RoundedBox, items: readonly string[], definitions: SvgDefinitions): string {
  return svgGroup({ "clip-path": addClipPath(roundedRectSvg(area), definitions) }, items);
}

function childrenSvg(frame: DesignNode, area: RoundedBox, definitions: SvgDefinitions): readonly string[] {
  const levelOf = ({ id }: DesignNode) => paintLevel(definitions.layout.layers.get(id));
  const children = frame.children ?? [];
  const ordered = children.some(({ mask }) => mask) ? children : children.toSorted((a, b) => levelOf(a) - levelOf(b));
  return groupMasks(ordered).flatMap(({ layer, members }) => {
    const items = (members ?? [layer]).flatMap((child) => layerSvg(child, definitions) ?? []);
    const mask = members && items.length > 0 && maskStyle(layer) && maskAttribute(layer, area, definitions);
    return mask ? [svgElement("g", mask, items.join("\n"))] : items;
  });
}

/** Returns the layer's z-index, or a value above 0 if only its position or an effect puts it above the other layers. */
function paintLevel(layer: RenderedLayer | undefined): number {
  const { position = "static", opacity = "1", filter = "none", "z-index": zIndex } = layer?.look ?? {};
  const isRaised = position !== "static" || opacity !== "1" || filter !== "none" || layer?.matrix !== undefined;
  return leadingNumber(zIndex) || (isRaised ? 0.5 : 0);
}

/** Returns the attribute that clips a group to the shape of a mask. */
function maskAttribute(mask: DesignNode, area: RoundedBox, definitions: SvgDefinitions): SvgAttributes | undefined {
  const rendered = definitions.layout.layers.get(mask.id) ?? placedByStyle(mask, area);
  if (!rendered) return undefined;
  const { look, matrix } = rendered;
  if (mask.type === "image") {
    if (!mask.src) return undefined;
    const aspect = backgroundAspect(look["object-fit"], look["object-position"]);
    const box = { ...rendered, radii: borderBoxOf({ ...rendered, look: {} }).radii };
    const image = withTransform(imageSvg(mask.src, rendered, box, aspect, definitions), matrix);
    const units = { maskUnits: "userSpaceOnUse", style: "mask-type:alpha" };
    return { mask: definitions.reference("mask", (id) => svgElement("mask", { id, ...units }, image)) };
  }
  if (mask.type !== "vector") {
    return { "clip-path": addClipPath(withTransform(roundedRectSvg(borderBoxOf(rendered)), matrix), definitions) };
  }
  const place = new DOMMatrix(matrix && [...matrix]).translate(rendered.x, rendered.y);
  const { a, b, c, d, e, f } = place;
  const shapes = fitVectorPaths(mask, rendered.width, rendered.height)
    .paths.filter(({ fill }) => isPainted(fill))
    .map((path) => withTransform(svgElement("path", { d: path.d, "clip-rule": path.fillRule }), [a, b, c, d, e, f]));
  return shapes.length > 0 ? { "clip-path": addClipPath(shapes.join(""), definitions) } : undefined;
}

/** Derives the box of a mask from its style, if the mask has no box on the canvas. */
function placedByStyle({ style }: DesignNode, area: RoundedBox): RenderedLayer | undefined {
  const [left, top] = [pxNumber(style.left), pxNumber(style.top)];
  const [width, height] = [pxNumber(style.width), pxNumber(style.height)];
  if (left === null || top === null || width === null || height === null) return undefined;
  return { x: area.x + left, y: area.y + top, width, height, look: style };
}

function vectorSvg(
  layer: DesignNode,
  { look, ...box }: RenderedLayer,
  definitions: SvgDefinitions,
): string | undefined {
  const { paths } = fitVectorPaths(layer, box.width, box.height);
  if (paths.length === 0) return undefined;
  const markup = paths.map((path) => pathSvg(path, look, definitions)).join("");
  const isMoved = box.x !== 0 || box.y !== 0;
  return isMoved
    ? svgElement("g", { transform: `translate(${svgNumber(box.x)} ${svgNumber(box.y)})` }, markup)
    : markup;
}

function pathSvg(path: DesignVectorPath, look: Look, definitions: SvgDefinitions): string {
  const paintOf = (kind: "fill" | "stroke") => svgPaintAttribute(kind, resolvePaint(path[kind], look, definitions));
  const stroke = isPainted(path.stroke) ? paintOf("stroke") : undefined;
  return svgElement("path", {
    d: path.d,
    ...(paintOf("fill") ?? { fill: "none" }),
    "fill-rule": path.fillRule,
    ...(stroke && {
      ...stroke,
      "stroke-width": path.strokeWidth ?? 1,
      "stroke-linecap": path.strokeLinecap,
      "stroke-linejoin": path.strokeLinejoin,
      "stroke-dasharray": path.strokeDasharray,
    }),
    opacity: (path.opacity ?? 1) < 1 ? path.opacity : undefined,
  });
}

function resolvePaint(paint: string | undefined, look: Look, { layout }: SvgDefinitions): string | undefined {
  if (paint?.toLowerCase() === "currentcolor") return look.color ?? "#000000";
  const [, name, fallback] = /^var\(\s*(--[\w\u0080-\uffff-]+)\s*(?:,\s*(.+))?\)$/.exec(paint ?? "") ?? [];
  return name ? layout.variables.get(name) || fallback || "#000000" : paint;
}
