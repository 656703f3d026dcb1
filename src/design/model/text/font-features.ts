import type { DesignStyle } from "@shared/design/types";
import { cssWords } from "../css-values";
import type { StylePatch } from "../style-patch";

export interface FontFeature {
  readonly id: string;
  readonly label: string;
  /** The tag of the OpenType feature. */
  readonly tag: string;
  readonly property: string;
  readonly value: string;
}

const NUMERIC = "font-variant-numeric";

export const FONT_FEATURES: readonly FontFeature[] = [
  { id: "tabular", label: "Tabular numbers", tag: "tnum", property: NUMERIC, value: "tabular-nums" },
  { id: "oldstyle", label: "Old-style numbers", tag: "onum", property: NUMERIC, value: "oldstyle-nums" },
  { id: "zero", label: "Slashed zero", tag: "zero", property: NUMERIC, value: "slashed-zero" },
  { id: "fractions", label: "Fractions", tag: "frac", property: NUMERIC, value: "diagonal-fractions" },
  { id: "small-caps", label: "Small caps", tag: "smcp", property: "font-variant-caps", value: "small-caps" },
  { id: "no-ligatures", label: "No ligatures", tag: "liga off", property: "font-variant-ligatures", value: "none" },
];

/**
 * Test strings by feature. Each has a different width if the font supports the feature. Features without a test string
 * cannot be detected by width.
 */
const FEATURE_TEST_STRINGS: Readonly<Record<string, string>> = {
  tabular: "1111111111",
  fractions: "1/2 3/4 5/8 7/8",
  "no-ligatures": "ffi ffl fi fl ff",
};
const WIDTH_TOLERANCE_PX = 0.05;

export function fontFeatureOn(style: DesignStyle, { property, value }: FontFeature): boolean {
  return cssWords(style[property]).includes(value);
}

export function fontFeatureCss(style: DesignStyle, { property, value }: FontFeature, isOn: boolean): StylePatch {
  const others = cssWords(style[property]).filter((word) => word !== "normal" && word !== value);
  return { [property]: (isOn ? [...others, value] : others).join(" ") || null };
}

/** Returns the ids of all features, except those that have no measurable effect in a font. */
export function offeredFontFeatures(measureWidth: (text: string, feature?: FontFeature) => number): Set<string> {
  const offered = FONT_FEATURES.filter((feature) => {
    const text = FEATURE_TEST_STRINGS[feature.id];
    if (!text) return true;
    const plain = measureWidth(text);
    const featured = measureWidth(text, feature);
    return plain === 0 || featured === 0 || Math.abs(plain - featured) > WIDTH_TOLERANCE_PX;
  });
  return new Set(offered.map(({ id }) => id));
}
