/* Writes the background of a layer's box as SVG. */
import { attributeText } from "@shared/design/html/entities";
import { shaderFallback } from "@shared/design/shader";
import type { DesignNode } from "@shared/design/types";
import { cssWords, splitCssList } from "../../model/css-values";
import type { Box, Size } from "../../model/geometry";
import { cssUrlOf } from "../../model/paint/backgrounds";
import type { Look } from "../measure/computed-look";
import type { RenderedLayout } from "../measure/rendered-layers";
import {
  borderWidths,
  boxAttributes,
  insetBoxRadii,
  isRounded,
  paddingBoxOf,
  type RoundedBox,
  roundedRectSvg,
} from "./rounded-box";
import type { SvgDefinitions } from "./svg-definitions";
import { gradientPaint } from "./svg-gradient";
import { parseSvgColor, svgElement, svgPaintAttribute } from "./svg-text";

const XHTML = "http://www.w3.org/1999/xhtml";

interface BackgroundLayer {
  readonly image: string;
  /** The size of the picture in its file, if it is known. */
  readonly naturalSize?: Size | undefined;
  readonly size: string;
  readonly position: string;
  readonly repeat: string;
}

const FILLS_BOX = /^(?:auto(?: auto)?|100% 100%|cover|contain)$/;
const SVG_SOURCE = /^data:image\/svg\+xml|^[^?#]*\.svg$/i;
const FITS_IMAGE = /^(?:cover|contain|100% 100%)$/;
/** Matches the `background-size` with which the editor marks a hidden fill. */
const HIDDEN_SIZE = /^0(?:px)? 0(?:px)?$/;

/** Returns the layers of the background, from the lowest to the topmost. */
export function boxBackgroundSvg(
  layer: DesignNode,
  look: Look,
  border: RoundedBox,
  definitions: SvgDefinitions,
): readonly string[] {
  const area = paddingBoxOf(border, look);
  const outline = backgroundOutline(look, border);
  const color = svgPaintAttribute("fill", look["background-color"]);
  const images = backgroundLayers(layer, look, definitions.layout.backgroundSizes)
    .filter(({ size }) => !HIDDEN_SIZE.test(size))
    .reverse();
  return [
    ...(color ? [roundedRectSvg(outline, color)] : []),
    ...images.flatMap((background) => backgroundLayerSvg(background, outline, area, definitions) ?? []),
  ];
}

/** Ends the background in the middle of an opaque border, as browsers do. Otherwise it shines through at the edge. */
function backgroundOutline(look: Look, border: RoundedBox): RoundedBox {
  const widths = borderWidths(look);
  const isOpaque = ["top", "right", "bottom", "left"].every(
    (side, index) =>
      widths[index] === 0 ||
      (look[`border-${side}-style`] === "solid" && parseSvgColor(look[`border-${side}-color`])?.opacity === 1),
  );
  const [top, right, bottom, left] = widths;
  return isOpaque && isRounded(border) ? insetBoxRadii(border, [top / 2, right / 2, bottom / 2, left / 2]) : border;
}

function backgroundLayerSvg(
  background: BackgroundLayer,
  border: RoundedBox,
  area: Box,
  definitions: SvgDefinitions,
): string | undefined {
  const { image, size, position, repeat, naturalSize } = background;
  const url = cssUrlOf(image);
  const gradient = url === null && FILLS_BOX.test(size) ? gradientPaint(image, area, definitions) : undefined;
  if (gradient === "nothing") return undefined;
  if (gradient) return roundedRectSvg(border, gradient);
  const isSingle = repeat.includes("no-repeat") || size === "cover" || size === "100% 100%";
  if (url !== null && FITS_IMAGE.test(size) && isSingle) {
    return imageSvg(url, area, border, backgroundAspect(size, position), definitions, naturalSize);
  }
  return cssBackgroundSvg(background, border);
}

/** Writes an image in `area`, clipped to the rounded corners of `outline`. */
export function imageSvg(
  url: string,
  area: Box,
  outline: RoundedBox,
  preserveAspectRatio: string,
  definitions: SvgDefinitions,
  naturalSize?: Size,
): string {
  const clipPath = isRounded(outline) ? addClipPath(roundedRectSvg(outline), definitions) : undefined;
  if (naturalSize && SVG_SOURCE.test(url) && preserveAspectRatio !== "none") {
    // Place the image with a viewport. With an `image` element alone, browsers never crop an SVG image, and stretch one
    // that has no `viewBox`.
    const { width, height } = naturalSize;
    const viewport = { ...boxAttributes(area), viewBox: `0 0 ${width} ${height}`, preserveAspectRatio };
    const picture = svgElement("image", { width, height, "xlink:href": url });
    return svgElement("g", { "clip-path": clipPath }, svgElement("svg", viewport, picture));
  }
  return svgElement("image", {
    ...boxAttributes(area),
    // On the canvas, an SVG picture keeps its proportions even if its box has different ones.
    preserveAspectRatio: preserveAspectRatio === "none" && SVG_SOURCE.test(url) ? "xMidYMid meet" : preserveAspectRatio,
    "xlink:href": url,
    "clip-path": clipPath,
  });
}

export function addClipPath(shape: string, definitions: SvgDefinitions): string {
  return definitions.reference("clip", (id) => svgElement("clipPath", { id }, shape));
}

/**
 * Writes a background as HTML inside SVG, for features that SVG does not have, such as tiles and conic gradients. Only
 * browsers display it.
 */
function cssBackgroundSvg({ image, size, position, repeat }: BackgroundLayer, border: RoundedBox): string {
  const cornerRadii = (axis: "x" | "y") => border.radii.map((radius) => `${radius[axis]}px`).join(" ");
  const declarations = [
    ["background-image", image],
    ["background-size", size],
    ["background-position", position],
    ["background-repeat", repeat],
    ...(isRounded(border) ? [["border-radius", `${cornerRadii("x")}/${cornerRadii("y")}`]] : []),
  ];
  const style = `width:100%;height:100%;${declarations.map(([name, value]) => `${name}:${value};`).join("")}`;
  return svgElement("foreignObject", boxAttributes(border), `<div${attributeText({ xmlns: XHTML, style })}></div>`);
}

/** Returns the background layers in the order of CSS, with the topmost first. */
export function backgroundLayers(
  layer: DesignNode,
  look: Look,
  sizes?: RenderedLayout["backgroundSizes"],
): readonly BackgroundLayer[] {
  if (layer.shader) {
    const layers = splitCssList(shaderFallback(layer.shader), ",");
    return layers.map((image) => ({ image, size: "auto", position: "0% 0%", repeat: "repeat" }));
  }
  const images = splitCssList(look["background-image"], ",");
  const entryAt = (property: string, index: number, fallback: string) => {
    const entries = splitCssList(look[property], ",");
    return entries[index % entries.length] ?? fallback;
  };
  // The browser has resolved the images' URLs, but the exported file must refer to them as the design does.
  const { background = "", "background-image": own = background } = layer.style;
  const addresses = [...own.matchAll(/url\(\s*(?:"([^"]*)"|'([^']*)'|([^)\s]*))\s*\)/gi)].map(
    ([, double, single, bare]) => double ?? single ?? bare ?? "",
  );
  return images
    .map((image, index) => {
      const url = cssUrlOf(image);
      const address = url === null ? undefined : addresses.shift();
      return {
        naturalSize: sizes?.get(url ?? ""),
        image: address === undefined ? image : `url("${address}")`,
        size: entryAt("background-size", index, "auto"),
        position: entryAt("background-position", index, "0% 0%"),
        repeat: entryAt("background-repeat", index, "repeat"),
      };
    })
    .filter(({ image }) => image !== "none");
}

/** Returns the `preserveAspectRatio` for a `background-size` or `object-fit` and a position. */
export function backgroundAspect(size = "fill", position = "50% 50%"): string {
  if (size === "fill" || size === "100% 100%") return "none";
  const [across, down] = cssWords(position);
  const alignmentOf = (word = "50%") => {
    const percent =
      { left: 0, top: 0, right: 100, bottom: 100 }[word] ?? (word.endsWith("%") ? Number.parseFloat(word) : 50);
    if (percent <= 25) return "Min";
    return percent >= 75 ? "Max" : "Mid";
  };
  return `x${alignmentOf(across)}Y${alignmentOf(down)} ${size === "contain" || size === "scale-down" ? "meet" : "slice"}`;
}
