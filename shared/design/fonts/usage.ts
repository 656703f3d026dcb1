import { clamp } from "../../values/clamp";
import { BOARD_DEFAULTS } from "../element-reset";
import { modeTokens, rootTokens, tokenModes } from "../tokens/token-blocks";
import type { DesignNode } from "../types";
import { fontFamilies, mayLoad } from "./catalog";

export interface FontUse {
  /** The family's name as first written in the design. */
  readonly name: string;
  /** The font weights in use: multiples of 100 in ascending order. */
  readonly weights: readonly number[];
  readonly italic: boolean;
}

/** The values of each font property in a layer tree, as written. */
type FontValues = Record<(typeof FONT_PROPERTIES)[number], Set<string>>;

/** The font of text for which no layer sets a family. */
export const DEFAULT_FONT_STACK = BOARD_DEFAULTS["font-family"] ?? "";

const FONT_PROPERTIES = ["font-family", "font-weight", "font-style"] as const;
const BOLD_TAG = /^(?:strong|h[1-6])$/;
const VARIABLE = /var\(\s*(--[\w\u0080-\uffff-]+)\s*(?:,([^()]*))?\)/g;
const MAX_VARIABLE_PASSES = 7;
/**
 * Caps the length of a resolved value. Variables that each refer to several others could otherwise grow it
 * exponentially.
 */
const MAX_RESOLVED_LENGTH = 10_000;
/** The maximum number of modes whose fonts are loaded. For each mode, all values must be resolved again. */
const MAX_MODES = 20;
/**
 * The maximum number of families that a design can load. The page measures and requests each one, so a hostile design
 * with thousands would block it for half a minute.
 */
const MAX_FAMILIES = 200;

const valuesByFrame = new WeakMap<DesignNode, FontValues>();

/**
 * Returns the web fonts that the trees use. Weights and italics cascade from frames into their texts, so each family is
 * returned with all weights and styles that occur anywhere.
 */
export function fontUsage(nodes: readonly (DesignNode | null | undefined)[], tokensCss = ""): FontUse[] {
  const values = emptyFontValues();
  for (const node of nodes) if (node) collectFontValues(node, values);
  const tables = tokensByMode(tokensCss);
  const resolveAll = (written: Set<string>) =>
    [...written].flatMap((value) => tables.map((tokens) => resolveVars(value, tokens)));

  const weights = [
    ...new Set([400, ...resolveAll(values["font-weight"]).flatMap((value) => weightNumber(value) ?? [])]),
  ];
  weights.sort((first, second) => first - second);
  const italic = [...values["font-style"]].some((value) => value.includes("italic"));
  const uses = new Map<string, FontUse>();
  for (const name of resolveAll(values["font-family"]).flatMap((value) => fontFamilies(value))) {
    if (uses.size === MAX_FAMILIES) break;
    if (mayLoad(name) && !uses.has(name.toLowerCase())) uses.set(name.toLowerCase(), { name, weights, italic });
  }
  return [...uses.values()];
}

/** Wraps trees in a frame of the default family, so that `fontUsage` counts that family too. */
export function wrapInDefaultFont(children: readonly DesignNode[]): DesignNode {
  return { id: "fonts", type: "frame", name: "Fonts", style: { "font-family": DEFAULT_FONT_STACK }, children };
}

function collectFontValues(node: DesignNode, values: FontValues): void {
  if (node.hidden) return;
  for (const { style } of [node, ...(node.spans ?? [])]) {
    for (const property of FONT_PROPERTIES) if (style?.[property]) values[property].add(style[property]);
  }
  if (BOLD_TAG.test(node.tag ?? "")) values["font-weight"].add("bold");
  if (node.tag === "em") values["font-style"].add("italic");
  if (!node.children?.length) return;
  const inner = fontValuesInside(node);
  for (const property of FONT_PROPERTIES) for (const value of inner[property]) values[property].add(value);
}

function fontValuesInside(frame: DesignNode): FontValues {
  const cached = valuesByFrame.get(frame);
  if (cached) return cached;
  const values = emptyFontValues();
  for (const child of frame.children ?? []) collectFontValues(child, values);
  valuesByFrame.set(frame, values);
  return values;
}

function emptyFontValues(): FontValues {
  return { "font-family": new Set(), "font-weight": new Set(), "font-style": new Set() };
}

function weightNumber(value: string): number | undefined {
  const text = value.trim().toLowerCase();
  if (text === "bold") return 700;
  const weight = text === "normal" ? 400 : Number(text);
  return weight >= 1 && weight <= 1000 ? clamp(Math.round(weight / 100) * 100, 100, 900) : undefined;
}

/** Returns the values of the tokens in each mode, the default mode first. A font can differ between modes. */
function tokensByMode(tokensCss: string): ReadonlyMap<string, string>[] {
  const defaults = rootTokens(tokensCss);
  const modes = tokenModes(tokensCss).slice(0, MAX_MODES);
  return [defaults, ...modes.map((mode) => new Map([...defaults, ...modeTokens(tokensCss, mode)]))];
}

function resolveVars(value: string, tokens: ReadonlyMap<string, string>): string {
  let resolved = value;
  for (let pass = 0; pass < MAX_VARIABLE_PASSES && resolved.includes("var("); pass++) {
    resolved = resolved
      .replace(VARIABLE, (_, name: string, fallback = "") => tokens.get(name) ?? fallback.trim())
      .slice(0, MAX_RESOLVED_LENGTH);
  }
  return resolved;
}
