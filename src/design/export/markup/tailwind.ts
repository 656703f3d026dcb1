/*
 * Converts CSS declarations to Tailwind classes. If Tailwind has no name for a value, an arbitrary value or an
 * arbitrary property is used, so no declaration is lost.
 */
import { ASSETS_DIR } from "@shared/design/folder-layout";
import type { DesignStyle } from "@shared/design/types";
import { filterStyle } from "../../model/components/instance-styles";
import { cssWords, pxNumber } from "../../model/css-values";
import { gridToTailwind } from "../../model/layout/grid-export";
import { looksLikeColor } from "../../model/paint/colors";
import { isResetBy } from "../../model/shorthands";
import { resolveTokens } from "../../model/tokens/references";
import type { TokenLookup } from "../../model/tokens/token-modes";
import { inlineStyle } from "./jsx";

type ClassWriter = (value: string, property: string, tokens: TokenLookup) => readonly string[];
type ClassNames = Readonly<Record<string, string>>;

const TAILWIND_FONT_SIZES = prefixedNames("text", {
  ...{ "12px": "xs", "14px": "sm", "16px": "base", "18px": "lg", "20px": "xl", "24px": "2xl", "30px": "3xl" },
  ...{ "36px": "4xl", "48px": "5xl", "60px": "6xl", "72px": "7xl", "96px": "8xl", "128px": "9xl" },
});
const TAILWIND_FONT_WEIGHTS = prefixedNames("font", {
  ...{ 100: "thin", 200: "extralight", 300: "light", 400: "normal", 500: "medium", 600: "semibold", 700: "bold" },
  ...{ 800: "extrabold", 900: "black", normal: "normal", bold: "bold" },
});
const EDGES = { "flex-start": "start", start: "start", center: "center", "flex-end": "end", end: "end" };
const TAILWIND_ALIGN = { ...EDGES, stretch: "stretch", baseline: "baseline" };
const SPREADS = { "space-between": "between", "space-around": "around", "space-evenly": "evenly" };

const INLINE_ONLY_PICTURE = new RegExp(`url\\(\\s*["']?(?:${ASSETS_DIR}/|data:)`);
const STARTS_WITH_COLOR = /^(?:#|[a-z-]+\()/i;
/**
 * Matches the start of classes that set a single property. Tailwind sorts classes of one property by their values, so
 * the last one of a list may have no effect.
 */
const SINGLE_PROPERTY_CLASS = /^-?([pm][trbl]-|gap-[xy]-|bg-\[)/;
const BORDER_SIDE = /^border-(?:top|right|bottom|left)$/;
const BORDER_PART = /^border-(?:(?:top|right|bottom|left)-)?(?:color|width|style)$/;
const NO_TOKENS: TokenLookup = new Map();
/** The largest step of the spacing scale. A step is 4 pixels. */
const MAX_SPACING = 96;

const WRITERS: Readonly<Record<string, ClassWriter>> = {
  display: byName({
    ...sameNames("flex", "inline-flex", "grid", "block", "inline-block", "inline", "contents"),
    none: "hidden",
  }),
  "flex-direction": byName({
    ...{ column: "flex-col", row: "flex-row", "column-reverse": "flex-col-reverse", "row-reverse": "flex-row-reverse" },
  }),
  "flex-wrap": byName(prefixedNames("flex", sameNames("wrap", "nowrap", "wrap-reverse"))),
  "justify-content": byName(prefixedNames("justify", { ...EDGES, ...SPREADS })),
  "align-items": byName(prefixedNames("items", TAILWIND_ALIGN)),
  "align-self": byName(prefixedNames("self", TAILWIND_ALIGN)),
  "align-content": byName(prefixedNames("content", { ...EDGES, "space-between": "between", stretch: "stretch" })),
  gap(value) {
    const [row = "", column] = cssWords(value);
    return column ? [spacingClass("gap-y", row), spacingClass("gap-x", column)] : [spacingClass("gap", row)];
  },
  "row-gap": (value) => [spacingClass("gap-y", value)],
  "column-gap": (value) => [spacingClass("gap-x", value)],
  padding: (value) => boxSideClasses("p", value),
  margin: (value) => boxSideClasses("m", value),
  "padding-inline-start": (value) => [spacingClass("ps", value)],
  width: (value) => [sizeClass("w", value)],
  height: (value) => [sizeClass("h", value)],
  "min-width": (value) => [sizeClass("min-w", value)],
  "min-height": (value) => [sizeClass("min-h", value)],
  "max-width": (value) => [sizeClass("max-w", value)],
  "max-height": (value) => [sizeClass("max-h", value)],
  flex: byName({
    ...{ "1": "flex-1", "1 1 0": "flex-1", "1 1 0%": "flex-1", "1 1 0px": "flex-1" },
    ...{ none: "flex-none", auto: "flex-auto" },
  }),
  "flex-grow": byName({ "1": "grow", "0": "grow-0" }, "grow"),
  "flex-shrink": byName({ "0": "shrink-0", "1": "shrink" }, "shrink"),
  position: byName(sameNames("absolute", "relative", "fixed", "sticky", "static")),
  "z-index": (value, property) => [/^\d+$/.test(value) ? `z-[${value}]` : arbitraryProperty(property, value)],
  overflow: byName(prefixedNames("overflow", sameNames("visible", "hidden", "clip", "scroll", "auto"))),
  "font-size": (value) => [TAILWIND_FONT_SIZES[value] ?? textSizeClass(value)],
  "font-weight": byName(TAILWIND_FONT_WEIGHTS, "font"),
  "font-style": byName({ italic: "italic", normal: "not-italic" }),
  // Without the type hint `family-name:`, Tailwind would read a variable as a font weight.
  "font-family": (value) => [`font-[${value.startsWith("var(") ? "family-name:" : ""}${arbitraryValue(value)}]`],
  "line-height": byName({}, "leading"),
  "letter-spacing": byName({}, "tracking"),
  "text-align": byName(prefixedNames("text", sameNames("left", "center", "right", "justify", "start", "end"))),
  "text-transform": byName({ ...sameNames("uppercase", "lowercase", "capitalize"), none: "normal-case" }),
  "text-decoration": byName({ ...sameNames("underline", "line-through"), none: "no-underline" }),
  "white-space": byName(
    prefixedNames("whitespace", sameNames("normal", "nowrap", "pre", "pre-line", "pre-wrap", "break-spaces")),
  ),
  "-webkit-line-clamp": (value, property) => [
    /^\d+$/.test(value) ? `line-clamp-${value}` : arbitraryProperty(property, value),
  ],
  "list-style-type": byName(prefixedNames("list", sameNames("disc", "decimal", "none"))),
  "font-variant-numeric": (value, property) =>
    cssWords(value).map((word) => NUMERIC[word] ?? arbitraryProperty(property, word)),
  "box-sizing": byName({ "content-box": "box-content", "border-box": "box-border" }),
  color: byName({}, "text"),
  "background-color": byName({}, "bg"),
  background(value, property, tokens) {
    // A token can also hold a gradient or an image, which the class for colours would not show.
    const fill = resolveTokens(value, tokens);
    const isColor = cssWords(fill).length === 1 && looksLikeColor(fill) && fill !== "none";
    return [isColor ? `bg-[${arbitraryValue(value)}]` : arbitraryProperty(property, value)];
  },
  "border-radius": byName({ "9999px": "rounded-full", "999px": "rounded-full" }, "rounded"),
  opacity(value) {
    const percent = Math.round(Number(value) * 100);
    return [percent % 5 === 0 ? `opacity-${percent}` : `opacity-[${arbitraryValue(value)}]`];
  },
  // Tailwind reads a value that starts with a colour as a colour only, unless it has the type hint `shadow:`. Browsers
  // write computed shadows with the colour first, so the shadows of imported websites need the hint.
  "box-shadow": (value) =>
    value === "none"
      ? ["shadow-none"]
      : [`shadow-[${STARTS_WITH_COLOR.test(value) ? "shadow:" : ""}${arbitraryValue(value)}]`],
  "object-fit": byName(prefixedNames("object", sameNames("contain", "cover", "fill", "none", "scale-down"))),
  "background-size": byName(prefixedNames("bg", sameNames("cover", "contain", "auto"))),
  "background-repeat": byName({ "no-repeat": "bg-no-repeat", repeat: "bg-repeat" }),
  "background-position": byName({ center: "bg-center" }),
  cursor: byName(
    prefixedNames("cursor", sameNames("auto", "default", "pointer", "text", "move", "grab", "not-allowed", "help")),
  ),
  ...Object.fromEntries(
    ["top", "right", "bottom", "left"].flatMap((side) => [
      [side, (value: string) => [spacingClass(side, value)]],
      [`padding-${side}`, (value: string) => [spacingClass(`p${side[0]}`, value)]],
      [`margin-${side}`, (value: string) => [spacingClass(`m${side[0]}`, value)]],
    ]),
  ),
};

const NUMERIC: ClassNames = {
  ...sameNames("tabular-nums", "oldstyle-nums", "lining-nums", "proportional-nums", "slashed-zero"),
  ...sameNames("diagonal-fractions", "stacked-fractions", "ordinal"),
  normal: "normal-nums",
};

/**
 * Returns the `className` attribute for a style, and a `style` attribute for what classes cannot express:
 * - the declarations of a parameter, and those that it could not override because their class would be important
 * - images of the design, whose URLs would be relative to Tailwind's style sheet
 * - data URLs, in which spaces would stay underscores
 */
export function tailwindClassAttribute(style: DesignStyle, added?: string, tokens = NO_TOKENS): string {
  // A shorthand and its longhands must stay together, because their order matters.
  const propertyGroupOf = (property: string) => /^-*\w+/.exec(property.replace("-webkit-", ""))?.[0];
  const inlineOnly = Object.keys(style).filter(
    (property) => INLINE_ONLY_PICTURE.test(style[property] ?? "") || (added && isResetByClass(property, style, tokens)),
  );
  const subjects = new Set(inlineOnly.map(propertyGroupOf));
  const isInline = (property: string) => subjects.has(propertyGroupOf(property));
  const classes = tailwindClasses(
    filterStyle(style, (property) => !isInline(property)),
    tokens,
  ).join(" ");
  return `${classes && ` className="${classes}"`}${inlineStyle(filterStyle(style, isInline), added)}`;
}

/** Converts a style to Tailwind classes, with variables at the end. */
export function tailwindClasses(style: DesignStyle, tokens = NO_TOKENS): string[] {
  const names = Object.keys(style);
  // Classes have no order, so a longhand before its shorthand must be left out.
  const isOverridden = (property: string, index: number) =>
    names
      .slice(index + 1)
      .some((later) => isResetBy(later, property) || (later === "gap" && /^\w+-gap$/.test(property)));
  const entries = Object.entries(style).filter(([property], index) => !isOverridden(property, index));
  const hasLineHeight = "line-height" in style || "font" in style;
  const [variables, declarations] = [true, false].map((isVariable) =>
    entries.filter(([property]) => property.startsWith("--") === isVariable),
  );
  const classes = (declarations ?? []).flatMap(([property, value]) => {
    const isReset = isResetByClass(property, style, tokens);
    // Write sizes as arbitrary values, because a named size also sets the line height.
    const isPlainSize = property === "font-size" && (isReset || !hasLineHeight);
    const written = isPlainSize ? [textSizeClass(value)] : cssToTailwind(property, value, tokens);
    return isReset ? written.map((name) => `${name}!`) : written;
  });
  return [
    ...withoutReplacedClasses(classes),
    ...(variables ?? []).map(([property, value]) => arbitraryProperty(property, value)),
  ];
}

/** Leaves out each class whose property a later class sets again, such as one side of a `padding` with four values. */
function withoutReplacedClasses(classes: readonly string[]): string[] {
  const propertyOf = (name: string) => SINGLE_PROPERTY_CLASS.exec(name)?.[1];
  const lastIndexes = new Map(classes.map((name, index) => [propertyOf(name), index]));
  return classes.filter((name, index) => !propertyOf(name) || lastIndexes.get(propertyOf(name)) === index);
}

/**
 * Whether the class of an earlier shorthand would reset the declaration. Arbitrary properties such as `[border:…]` come
 * last in Tailwind's style sheet, so the class of the declaration must be important (`!`).
 */
function isResetByClass(property: string, style: DesignStyle, tokens: TokenLookup): boolean {
  const names = Object.keys(style);
  return names
    .slice(0, names.indexOf(property))
    .some(
      (earlier) =>
        (isResetBy(earlier, property) || (BORDER_SIDE.test(earlier) && BORDER_PART.test(property))) &&
        cssToTailwind(earlier, style[earlier] ?? "", tokens)[0]?.startsWith("["),
    );
}

function cssToTailwind(property: string, rawValue: string, tokens: TokenLookup): readonly string[] {
  const value = rawValue.trim();
  const grid = gridToTailwind(property, value);
  if (grid) return [grid];
  const write = Object.hasOwn(WRITERS, property) ? WRITERS[property] : undefined;
  return write ? write(value, property, tokens) : [arbitraryProperty(property, value)];
}

/**
 * Returns a function that converts a value to a named class. Other values become an arbitrary value of the prefix or,
 * without a prefix, an arbitrary property.
 */
function byName(names: ClassNames, prefix?: string): ClassWriter {
  return (value, property) => {
    const name = Object.hasOwn(names, value) ? names[value] : undefined;
    return [name ?? (prefix ? `${prefix}-[${arbitraryValue(value)}]` : arbitraryProperty(property, value))];
  };
}

function spacingClass(prefix: string, value: string): string {
  const pixels = pxNumber(value);
  const step = pixels === null ? Number.NaN : Math.abs(pixels) / 4;
  if (value === "auto") return `${prefix}-auto`;
  if (step === 0) return `${prefix}-0`;
  if (step % 0.5 === 0 && step <= MAX_SPACING) return `${(pixels ?? 0) < 0 ? "-" : ""}${prefix}-${step}`;
  return `${prefix}-[${arbitraryValue(value)}]`;
}

function boxSideClasses(prefix: string, value: string): string[] {
  const [top = "0", right = top, bottom = top, left = right] = cssWords(value);
  if (right !== left) {
    const sides = { t: top, r: right, b: bottom, l: left };
    return Object.entries(sides).map(([side, length]) => spacingClass(prefix + side, length));
  }
  if (top !== bottom)
    return [spacingClass(`${prefix}x`, right), spacingClass(`${prefix}t`, top), spacingClass(`${prefix}b`, bottom)];
  return top === right
    ? [spacingClass(prefix, top)]
    : [spacingClass(`${prefix}y`, top), spacingClass(`${prefix}x`, right)];
}

function sizeClass(prefix: string, value: string): string {
  const names: ClassNames = { "100%": "full", auto: "auto", "fit-content": "fit", "0": "0", "0px": "0" };
  if (value === "100vh" && prefix.endsWith("h")) return `${prefix}-screen`;
  return `${prefix}-${names[value] ?? `[${arbitraryValue(value)}]`}`;
}

function textSizeClass(value: string): string {
  const isLength = /^-?[\d.]+(?:px|rem|em|%|vw|vh)?$/.test(value);
  return `text-[${isLength ? "" : "length:"}${arbitraryValue(value)}]`;
}

function arbitraryProperty(property: string, value: string): string {
  return `[${property}:${arbitraryValue(value)}]`;
}

function arbitraryValue(value: string): string {
  return value.trim().replaceAll('"', "'").replaceAll("_", "\\_").replace(/\s+/g, "_");
}

function prefixedNames(prefix: string, suffixes: ClassNames): ClassNames {
  return Object.fromEntries(Object.entries(suffixes).map(([value, suffix]) => [value, `${prefix}-${suffix}`]));
}

function sameNames(...values: readonly string[]): ClassNames {
  return Object.fromEntries(values.map((value) => [value, value]));
}
