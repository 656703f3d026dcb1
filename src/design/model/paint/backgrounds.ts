/* Parses a style's background properties as a list of CSS layers, with the topmost first. */
import type { DesignStyle } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { cssWords, splitCssList } from "../css-values";
import type { Point } from "../geometry";
import { sinceShorthand } from "../style-patch";
import { looksLikeColor } from "./colors";

export interface BackgroundBox {
  readonly size?: string;
  readonly position?: string;
  readonly repeat?: string;
}

export interface BackgroundLayer extends BackgroundBox {
  readonly image: string;
}

export interface Background {
  readonly layers: readonly BackgroundLayer[];
  readonly color: string | undefined;
}

const IMAGE = /^(?:url|(?:repeating-)?(?:linear|radial|conic)-gradient|image-set|image)\(/i;
const REPEAT = /^(?:repeat|no-repeat|repeat-x|repeat-y|space|round)$/i;
const IGNORED = /^(?:scroll|fixed|local|border-box|padding-box|content-box|none)$/i;
const PLACEMENT = /^(?:left|right|top|bottom|center|auto|cover|contain)$/i;
const NO_COLOR = /^(?:transparent|none|initial|inherit|unset)$/i;
/** Matches a slash that is not inside a function such as calc(). */
const SIZE_SEPARATOR = /\/(?![^(]*\))/;

export function backgroundOf(declarations: DesignStyle): Background {
  const style = sinceShorthand(declarations, "background");
  const shorthand = parseBackground(style.background ?? "");
  const images = style["background-image"];
  const layers: readonly BackgroundLayer[] = images
    ? splitCssList(images, ",").map((image) => ({ image }))
    : shorthand.layers;
  const valueAt = (name: keyof BackgroundBox, index: number) => {
    const values = splitCssList(style[`background-${name}`], ",");
    return values[index % values.length] ?? layers[index]?.[name];
  };
  const color = style["background-color"] ?? shorthand.color;
  return {
    layers: layers
      .map(({ image }, index) => ({
        image,
        size: valueAt("size", index),
        position: valueAt("position", index),
        repeat: valueAt("repeat", index),
      }))
      .filter(({ image }) => image !== "none"),
    color: color && !NO_COLOR.test(color) ? color : undefined,
  };
}

function parseBackground(shorthand: string): Background {
  const pieces = splitCssList(shorthand, ",").map(cssWords);
  const keywords = [REPEAT, IGNORED, PLACEMENT];
  const color = pieces.at(-1)?.findLast((word) => looksLikeColor(word) && !keywords.some((kind) => kind.test(word)));
  const layers = pieces.flatMap((words) => {
    const image = words.find((word) => IMAGE.test(word));
    if (!image) return [];
    const repeat = words.filter((word) => REPEAT.test(word)).join(" ");
    const rest = words.filter((word) => word !== image && word !== color && !REPEAT.test(word) && !IGNORED.test(word));
    const [position, size] = rest.join(" ").split(SIZE_SEPARATOR);
    return { image, size: size?.trim(), position: position?.trim() || undefined, repeat: repeat || undefined };
  });
  return { layers, color };
}

const HORIZONTAL = new Map(Object.entries({ left: 0, center: 50, right: 100 }));
const VERTICAL = new Map(Object.entries({ top: 0, center: 50, bottom: 100 }));

/** Parses a position of one or two keywords or percentages, and returns it in percent. */
export function parseBackgroundPosition(position: string | undefined): Point | null {
  const [first, second = "center", third] = cssWords(position?.toLowerCase());
  if (first === undefined || third !== undefined) return null;
  const isSwapped = /^(top|bottom)$/.test(first) || /^(left|right)$/.test(second);
  const x = percentOf(isSwapped ? second : first, HORIZONTAL);
  const y = percentOf(isSwapped ? first : second, VERTICAL);
  return x === undefined || y === undefined ? null : { x, y };
}

function percentOf(word: string, keywords: ReadonlyMap<string, number>): number | undefined {
  return /^(?:0|-?\d*\.?\d+%)$/.test(word) ? Number.parseFloat(word) : keywords.get(word);
}

export function backgroundPositionCss(x: number, y: number): string {
  return roundTo(x) === 50 && roundTo(y) === 50 ? "center" : `${roundTo(x)}% ${roundTo(y)}%`;
}

export function cssUrlOf(image: string): string | null {
  const address = /^url\((.*)\)$/is.exec(image.trim())?.[1];
  return address?.trim().replace(/^(['"])(.*)\1$/s, "$2") ?? null;
}

/**
 * Returns a `url()` value. Characters that would end the function early, or that the format does not accept, are
 * percent-encoded.
 */
export function cssUrl(address: string): string {
  const percentEncode = (character: string) =>
    `%${character.charCodeAt(0).toString(16).padStart(2, "0").toUpperCase()}`;
  return `url(${address.replace(/[()'"<>{}\\ \t\r\n]/g, percentEncode)})`;
}
