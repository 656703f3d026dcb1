/*
 * Converts between a layer's background and a list of fills that can be reordered, hidden and edited. The first fill is
 * on top.
 */
import type { DesignStyle } from "@shared/design/types";
import { omitUndefined, undefinedIfEmpty } from "@shared/design/values";
import type { StylePatch } from "../style-patch";
import {
  type BackgroundBox,
  type BackgroundLayer,
  backgroundOf,
  backgroundPositionCss,
  cssUrl,
  cssUrlOf,
  parseBackgroundPosition,
} from "./backgrounds";
import { type Gradient, gradientToCss, parseGradient } from "./gradients";

interface FillBase {
  readonly hidden?: boolean;
  /** The size, position and repetition of the fill, if they are not the defaults. Image fills do not use this. */
  readonly box?: BackgroundBox;
}

export interface GradientFill extends Gradient, FillBase {}

export interface ImageFill extends FillBase {
  readonly kind: "image";
  readonly src: string;
  readonly fit: "cover" | "contain" | "tile";
  /** The horizontal position in percent. `y` is in percent too. */
  readonly x: number;
  readonly y: number;
  /** The `background-size` of a tile. */
  readonly size?: string;
}

export type FillLayer =
  | (FillBase & { readonly kind: "solid"; readonly color: string })
  | GradientFill
  | ImageFill
  | (FillBase & { readonly kind: "css"; readonly css: string });

export const BACKGROUND_PROPERTIES = [
  "background",
  "background-color",
  "background-image",
  "background-size",
  "background-position",
  "background-repeat",
] as const;

/** The `background-size` that marks a hidden fill. */
const HIDDEN_FILL_SIZE = "0px 0px";

const DEFAULT_BOX = { size: "auto", position: "0% 0%", repeat: "repeat" } as const;
const GRADIENT_LABELS = { linear: "Linear", radial: "Radial", angular: "Angular" } as const;

export function fillsOf(style: DesignStyle): FillLayer[] {
  const { layers, color } = backgroundOf(style);
  const fills = layers.map(layerToFill);
  return color ? [...fills, { kind: "solid", color }] : fills;
}

function layerToFill(layer: BackgroundLayer): FillLayer {
  const isHidden = /^0(?:px)?\s+0(?:px)?$/.test(layer.size ?? "");
  const visibility = isHidden && { hidden: true };
  const src = cssUrlOf(layer.image);
  if (src !== null) return { ...imageFillOf(src, layer, isHidden), ...visibility };

  const box = boxOf(layer, isHidden);
  const base = { ...visibility, ...(box && { box }) };
  const gradient = parseGradient(layer.image);
  if (!gradient) return { kind: "css", css: layer.image, ...base };
  const color = solidColorOf(gradient);
  return color ? { kind: "solid", color, ...base } : { ...gradient, ...base };
}

function imageFillOf(src: string, { size, position, repeat }: BackgroundLayer, isHidden: boolean): ImageFill {
  const point = position ? (parseBackgroundPosition(position) ?? { x: 50, y: 50 }) : { x: 0, y: 0 };
  const image = { kind: "image", src, ...point } as const;
  if (isHidden) return { ...image, fit: repeat === "no-repeat" ? "cover" : "tile" };
  if (size === "cover" || size === "contain") return { ...image, fit: size };
  return { ...image, fit: "tile", ...(size && size !== "auto" && { size }) };
}

function boxOf({ size, position, repeat }: BackgroundLayer, isHidden: boolean): BackgroundBox | undefined {
  return undefinedIfEmpty(
    omitUndefined({
      size: isHidden || size === "auto" ? undefined : size,
      position: /^(?:0%?\s+0%?|left\s+top)$/.test(position ?? "") ? undefined : position,
      repeat: repeat === "repeat" || (isHidden && repeat === "no-repeat") ? undefined : repeat,
    }),
  );
}

/**
 * Returns the colour of a solid fill that is stored as a gradient. Only the lowest fill can be the background colour,
 * so any other is stored as a gradient between two equal colours.
 */
function solidColorOf({ type, repeating, stops }: Gradient): string | undefined {
  const [first, second] = stops;
  const isPlain = type === "linear" && !repeating && stops.length === 2;
  return isPlain && first?.color.toLowerCase() === second?.color.toLowerCase() ? first?.color : undefined;
}

function fillToLayer(fill: FillLayer): Required<BackgroundLayer> {
  const layer = { image: imageCssOf(fill), ...DEFAULT_BOX, ...(fill.kind === "image" ? imageBoxOf(fill) : fill.box) };
  return fill.hidden ? { ...layer, size: HIDDEN_FILL_SIZE } : layer;
}

function imageCssOf(fill: FillLayer): string {
  switch (fill.kind) {
    case "solid":
      return `linear-gradient(${fill.color}, ${fill.color})`;
    case "gradient":
      return gradientToCss(fill);
    case "image":
      return cssUrl(fill.src);
    case "css":
      return fill.css;
  }
}

function imageBoxOf({ fit, size = "auto", x, y }: ImageFill): BackgroundBox {
  const position = backgroundPositionCss(x, y);
  return fit === "tile" ? { size, position, repeat: "repeat" } : { size: fit, position, repeat: "no-repeat" };
}

/**
 * Returns the patch for all background properties. Fills that are unchanged from `current` keep their original text.
 */
export function fillsToCss(fills: readonly FillLayer[], current: DesignStyle = {}): StylePatch {
  const last = fills.at(-1);
  const color = last?.kind === "solid" && !last.hidden && !last.box ? last.color : null;
  const written = new Map(backgroundOf(current).layers.map((layer) => [JSON.stringify(layerToFill(layer)), layer]));
  const layers = (color === null ? fills : fills.slice(0, -1)).map(
    (fill) => written.get(JSON.stringify(fill)) ?? fillToLayer(fill),
  );
  function joinLayerValues(name: keyof BackgroundBox): string | null {
    const values = layers.map((layer) => layer[name] ?? DEFAULT_BOX[name]);
    return values.every((value) => value === DEFAULT_BOX[name]) ? null : values.join(", ");
  }
  return {
    background: null,
    "background-color": color,
    "background-image": layers.map(({ image }) => image).join(", ") || null,
    "background-size": joinLayerValues("size"),
    "background-position": joinLayerValues("position"),
    "background-repeat": joinLayerValues("repeat"),
  };
}

/** Returns the lowest visible colour and the topmost visible gradient, for targets that support only one fill. */
export function mainFillColors(style: DesignStyle): { color: string | null; gradient: GradientFill | null } {
  const visible = fillsOf(style).filter(({ hidden }) => !hidden);
  return {
    color: visible.findLast((fill) => fill.kind === "solid")?.color ?? null,
    gradient: visible.find((fill) => fill.kind === "gradient") ?? null,
  };
}

/** Returns a `background` value that previews the fill in a small box. */
export function fillSwatchCss(fill: FillLayer): string {
  if (fill.kind === "solid") return fill.color;
  if (fill.kind === "image") return `center / cover no-repeat ${cssUrl(fill.src)}`;
  return fill.kind === "gradient" ? gradientToCss({ ...fill, repeating: false }) : fill.css;
}

export function fillKindLabel(fill: FillLayer): string {
  if (fill.kind === "solid") return fill.color;
  return fill.kind === "gradient" ? GRADIENT_LABELS[fill.type] : { image: "Image", css: "CSS" }[fill.kind];
}
