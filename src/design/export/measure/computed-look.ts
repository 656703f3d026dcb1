/** Computed values by CSS property. Properties without a value are left out. */
export type Look = Readonly<Record<string, string>>;

const SIDES = ["top", "right", "bottom", "left"];

/** The properties that select the font's OpenType features. */
export const FONT_VARIANTS = ["font-variant-numeric", "font-variant-caps", "font-variant-ligatures"];

export const LAYER_PROPERTIES: readonly string[] = [
  ...["display", "visibility", "opacity", "z-index", "overflow-x", "overflow-y", "mix-blend-mode", "filter", "color"],
  ...["background-color", "background-image", "background-size", "background-position", "background-repeat"],
  ...["background-clip", "-webkit-background-clip", "-webkit-text-fill-color"],
  ...["-webkit-text-stroke-width", "-webkit-text-stroke-color"],
  ...["width", "style", "color"].flatMap((part) => SIDES.map((side) => `border-${side}-${part}`)),
  ...["top-left", "top-right", "bottom-right", "bottom-left"].map((corner) => `border-${corner}-radius`),
  ...["position", "box-shadow"],
  ...SIDES.map((side) => `padding-${side}`),
  ...["font-family", "font-size", "font-weight", "font-style", "letter-spacing", "text-align", "text-decoration-line"],
  ...FONT_VARIANTS,
  ...["direction", "text-transform", "text-shadow", "text-overflow", "-webkit-line-clamp", "writing-mode"],
  ...["object-fit", "object-position", "clip-path", "mask-image", "mask-size"],
];

/** The properties that can differ within a text. */
export const RUN_PROPERTIES: readonly string[] = [
  ...["font-family", "font-size", "font-weight", "font-style", "color", "-webkit-text-fill-color"],
  ...["letter-spacing", "text-decoration-line", "text-transform"],
  ...FONT_VARIANTS,
];

const GROUP_PROPERTIES = [
  ...["display", "visibility", "position", "z-index", "opacity", "filter", "mix-blend-mode"],
  ...["clip-path", "mask-image", "mask-size"],
];

/** The properties that a copy of a text's element needs to look the same elsewhere. */
export const COPIED_PROPERTIES: readonly string[] = [
  ...LAYER_PROPERTIES.filter((property) => !GROUP_PROPERTIES.includes(property)),
  ...["line-height", "white-space", "word-break", "overflow-wrap", "font-variant", "text-indent"],
];

export function readLook(style: CSSStyleDeclaration, properties: readonly string[]): Look {
  return Object.fromEntries(
    properties.flatMap((property) => {
      const value = style.getPropertyValue(property);
      return value ? [[property, value]] : [];
    }),
  );
}
