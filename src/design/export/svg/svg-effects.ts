/* Writes effects that apply to a whole layer, such as shadows, borders and blurs. */
import { cssWords, leadingNumber, splitCssList } from "../../model/css-values";
import { type Box, growBox } from "../../model/geometry";
import type { Look } from "../measure/computed-look";
import type { RenderedLayer } from "../measure/rendered-layers";
import {
  borderWidths,
  boxAttributes,
  evenSides,
  insetBoxRadii,
  isRounded,
  paddingBoxOf,
  type RoundedBox,
  roundedRectPath,
  roundedRectSvg,
} from "./rounded-box";
import { addClipPath } from "./svg-background";
import { clipAttributes } from "./svg-clip";
import type { SvgDefinitions } from "./svg-definitions";
import { parseSvgColor, type SvgAttributes, svgElement, svgNumber, svgPaintAttribute, svgShare } from "./svg-text";

interface Shadow {
  readonly x: number;
  readonly y: number;
  readonly blur: number;
  readonly spread: number;
  readonly color: string;
  readonly isInset: boolean;
}

/** The minimum margin in pixels around a layer for its blur or shadow. The longer side of the layer is added to it. */
const MIN_FILTER_MARGIN = 200;
const TEXT_SHADOW_REGION: SvgAttributes = {
  ...{ x: "-100%", y: "-100%", width: "300%", height: "300%" },
  "color-interpolation-filters": "sRGB",
};
const PIXELS = /^-?[\d.]+(?:px)?$/;

function parseShadows(css = ""): Shadow[] {
  return splitCssList(css, ",").flatMap((text) => {
    const words = cssWords(text);
    const [x, y, blur = 0, spread = 0] = words.filter((word) => PIXELS.test(word)).map(Number.parseFloat);
    if (x === undefined || y === undefined) return [];
    const color = words.find((word) => !PIXELS.test(word) && word !== "inset") ?? "#000000";
    return [{ x, y, blur: Math.max(0, blur), spread, color, isInset: words.includes("inset") }];
  });
}

/** Writes the shadows outside or inside the box, from the lowest to the topmost. */
export function boxShadowsSvg(
  look: Look,
  border: RoundedBox,
  definitions: SvgDefinitions,
  place: "outside" | "inside",
): readonly string[] {
  const isWanted = ({ isInset }: Shadow) => isInset === (place === "inside");
  return parseShadows(look["box-shadow"])
    .filter(isWanted)
    .reverse()
    .flatMap((shadow) => {
      const paint = svgPaintAttribute("fill", shadow.color);
      if (!paint) return [];
      return place === "inside"
        ? innerShadow(shadow, paint, paddingBoxOf(border, look), definitions)
        : outerShadow(shadow, paint, border, look, definitions);
    });
}

function outerShadow(
  shadow: Shadow,
  paint: SvgAttributes,
  border: RoundedBox,
  look: Look,
  definitions: SvgDefinitions,
): string {
  const grown = insetBoxRadii(border, evenSides(-shadow.spread));
  const box = { ...grown, x: grown.x + shadow.x, y: grown.y + shadow.y };
  const shape = roundedRectSvg(box, { ...paint, filter: blurFilter(shadow, box, definitions) });
  if (parseSvgColor(look["background-color"])?.opacity === 1) return shape;
  // CSS does not show the part of a shadow that is behind its own box.
  const outside = svgElement("path", {
    "clip-rule": "evenodd",
    d: rectangleAroundShadow(border, shadow) + roundedRectPath(border),
  });
  return svgElement("g", { "clip-path": addClipPath(outside, definitions) }, shape);
}

function innerShadow(shadow: Shadow, paint: SvgAttributes, area: RoundedBox, definitions: SvgDefinitions): string {
  const shrunk = insetBoxRadii(area, evenSides(shadow.spread));
  const hole = { ...shrunk, x: shrunk.x + shadow.x, y: shrunk.y + shadow.y };
  const shape = svgElement("path", {
    "fill-rule": "evenodd",
    d: rectangleAroundShadow(area, shadow) + roundedRectPath(hole),
    ...paint,
    filter: blurFilter(shadow, area, definitions),
  });
  return svgElement("g", { "clip-path": addClipPath(roundedRectSvg(area), definitions) }, shape);
}

function rectangleAroundShadow({ x, y, width, height }: Box, shadow: Shadow): string {
  const room = 2 * shadow.blur + Math.abs(shadow.x) + Math.abs(shadow.y) + Math.abs(shadow.spread) + 4;
  const [across, down] = [svgNumber(width + 2 * room), svgNumber(height + 2 * room)];
  return `M${svgNumber(x - room)} ${svgNumber(y - room)}h${across}v${down}h${-across}Z`;
}

function blurFilter({ blur }: Shadow, box: Box, definitions: SvgDefinitions): string | undefined {
  if (blur === 0) return undefined;
  const room = 1.5 * blur + 2;
  const region = { x: box.x - room, y: box.y - room, width: box.width + 2 * room, height: box.height + 2 * room };
  return definitions.reference("blur", (id) =>
    svgElement(
      "filter",
      { id, filterUnits: "userSpaceOnUse", ...boxAttributes(region), "color-interpolation-filters": "sRGB" },
      svgElement("feGaussianBlur", { stdDeviation: svgNumber(blur / 2) }),
    ),
  );
}

const SIDE_NAMES = ["top", "right", "bottom", "left"];

export function bordersSvg(look: Look, border: RoundedBox, definitions: SvgDefinitions): readonly string[] {
  const widths = borderWidths(look);
  const [width, ...others] = widths;
  const isSame = (part: string) =>
    new Set(SIDE_NAMES.map((side) => look[`border-${side}-${part}`] ?? "solid")).size === 1;
  if (others.every((other) => Math.abs(other - width) <= 0.01) && isSame("color") && isSame("style")) {
    const paint = width > 0 && svgPaintAttribute("stroke", look["border-top-color"]);
    if (!paint) return [];
    const stroke = { ...paint, "stroke-width": svgNumber(width), ...dashPattern(look["border-top-style"], width) };
    return [roundedRectSvg(insetBoxRadii(border, evenSides(width / 2)), { fill: "none", ...stroke })];
  }
  const { x, y, width: across, height: down } = border;
  const [top, right, bottom, left] = widths;
  const isFilled = across - left - right < 1 || down - top - bottom < 1;
  // Pages draw triangles as boxes that consist only of borders.
  const isTriangle = isFilled && top + bottom > 0 && left + right > 0;
  if (isRounded(border) || isTriangle) return slantedSidesSvg(look, border, definitions);
  const sides: readonly Box[] = [
    { x, y, width: across, height: top },
    { x: x + across - right, y, width: right, height: down },
    { x, y: y + down - bottom, width: across, height: bottom },
    { x, y, width: left, height: down },
  ];
  return sides.flatMap((side, index) => {
    const paint = svgPaintAttribute("fill", look[`border-${SIDE_NAMES[index]}-color`]);
    return paint && side.width > 0 && side.height > 0 ? [svgElement("rect", { ...boxAttributes(side), ...paint })] : [];
  });
}

/** Writes each side as a polygon that meets its neighbours where CSS changes the colour, clipped to the border. */
function slantedSidesSvg(look: Look, border: RoundedBox, definitions: SvgDefinitions): readonly string[] {
  const [top, right, bottom, left] = borderWidths(look);
  const { x, y, width, height } = border;
  // Each corner is split along the line from its outer to its inner point. The lines end where two of them meet.
  const reach = Math.min(width / (left + right || 1), height / (top + bottom || 1));
  const corners = [
    [x, y, left, top],
    [x + width, y, -right, top],
    [x + width, y + height, -right, -bottom],
    [x, y + height, left, -bottom],
  ].map(([cornerX = 0, cornerY = 0, across = 0, down = 0]) => ({
    outer: `${svgNumber(cornerX)} ${svgNumber(cornerY)}`,
    inner: `${svgNumber(cornerX + across * reach)} ${svgNumber(cornerY + down * reach)}`,
  }));
  const sides = corners.flatMap((start, index) => {
    const end = corners[(index + 1) % 4];
    const paint = svgPaintAttribute("fill", look[`border-${SIDE_NAMES[index]}-color`]);
    if (!end || !paint || !borderWidths(look)[index]) return [];
    return [svgElement("path", { d: `M${start.outer}L${end.outer}L${end.inner}L${start.inner}Z`, ...paint })];
  });
  const ring = roundedRectPath(border) + roundedRectPath(paddingBoxOf(border, look));
  const clip = addClipPath(svgElement("path", { d: ring, "clip-rule": "evenodd" }), definitions);
  return sides.length > 0 ? [svgElement("g", { "clip-path": clip }, sides.join(""))] : [];
}

function dashPattern(style: string | undefined, width: number): SvgAttributes {
  if (style === "dashed") return { "stroke-dasharray": `${svgNumber(width * 3)} ${svgNumber(width * 2)}` };
  if (style === "dotted") return { "stroke-dasharray": `0 ${svgNumber(width * 2)}`, "stroke-linecap": "round" };
  return {};
}

/** Returns the attributes for effects on a layer together with its content. */
export function groupAttributes(rendered: RenderedLayer, definitions: SvgDefinitions): SvgAttributes {
  const { look, matrix } = rendered;
  const opacity = leadingNumber(look.opacity) ?? 1;
  const { "mix-blend-mode": blend = "normal", filter = "none" } = look;
  // Not all programs read CSS filters, so a single blur or shadow becomes an SVG filter.
  const isSvgFilter = cssWords(filter).length === 1 && /^(?:blur|drop-shadow)\(/.test(filter);
  const style = [
    ...(blend === "normal" ? [] : [`mix-blend-mode:${blend}`]),
    ...(filter === "none" || isSvgFilter ? [] : [`filter:${filter}`]),
  ];
  return {
    transform: matrix && `matrix(${matrix.map(svgShare).join(" ")})`,
    opacity: opacity < 1 ? svgShare(opacity) : undefined,
    style: style.join(";") || undefined,
    filter: isSvgFilter ? filterOf(filter, rendered, definitions) : undefined,
    ...clipAttributes(rendered, definitions),
  };
}

/** Returns the SVG filter for a CSS blur or shadow. */
function filterOf(css: string, box: Box, definitions: SvgDefinitions): string | undefined {
  const blur = leadingNumber(/^blur\(([^)]*)\)/.exec(css)?.[1]);
  // The default filter region depends on the shapes without their strokes. It would be empty for a straight line, which
  // would disappear.
  const region = {
    filterUnits: "userSpaceOnUse",
    ...boxAttributes(growBox(box, MIN_FILTER_MARGIN + Math.max(box.width, box.height))),
    "color-interpolation-filters": "sRGB",
  };
  if (blur) {
    return definitions.reference("blur", (id) =>
      svgElement("filter", { id, ...region }, svgElement("feGaussianBlur", { stdDeviation: svgNumber(blur) })),
    );
  }
  // The blur value of drop-shadow() is the standard deviation. `text-shadow` and `box-shadow` use twice that value.
  const shadow = css.startsWith("drop-shadow(") ? css.slice("drop-shadow(".length, -1) : undefined;
  return dropShadow(shadow, definitions, region, 1);
}

/** Returns the filter for the first shadow in a list. */
export function dropShadow(
  css: string | undefined,
  definitions: SvgDefinitions,
  region: SvgAttributes = TEXT_SHADOW_REGION,
  deviationPerBlur = 0.5,
): string | undefined {
  const [shadow] = parseShadows(css);
  if (!shadow) return undefined;
  const { color, opacity } = parseSvgColor(shadow.color) ?? { color: "#000000", opacity: 1 };
  const steps = [
    svgElement("feGaussianBlur", { in: "SourceAlpha", stdDeviation: svgNumber(shadow.blur * deviationPerBlur) }),
    svgElement("feOffset", { dx: svgNumber(shadow.x), dy: svgNumber(shadow.y), result: "b" }),
    svgElement("feFlood", { "flood-color": color, "flood-opacity": opacity }),
    svgElement("feComposite", { in2: "b", operator: "in" }),
    `<feMerge><feMergeNode/><feMergeNode in="SourceGraphic"/></feMerge>`,
  ];
  return definitions.reference("shadow", (id) => svgElement("filter", { id, ...region }, steps.join("")));
}

/** Applies a layer's transform to a shape. This is also used for the shapes of masks. */
export function withTransform(shape: string, matrix: readonly number[] | undefined): string {
  return matrix ? shape.replace(/^<\w+/, `$& transform="matrix(${matrix.map(svgShare).join(" ")})"`) : shape;
}
