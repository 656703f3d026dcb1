import type { DesignNode, DesignStyle } from "@shared/design/types";
import { cssWords, pxNumber, pxText } from "../css-values";
import { type StylePatch, setStyleEntries, sinceShorthand } from "../style-patch";
import { isRowDirection } from "./frame-kinds";

export const ALIGNMENTS = ["start", "center", "end"] as const;
export type Alignment = (typeof ALIGNMENTS)[number];

export interface FlexAlignment {
  readonly x: Alignment;
  readonly y: Alignment;
  readonly between: boolean;
  readonly baseline: boolean;
}

/** The gaps as CSS values: between the items of a line, and between wrapped lines. */
export interface FlexGaps {
  readonly items: string | undefined;
  readonly lines: string | undefined;
}

export const FLEX_KEYWORDS = { start: "flex-start", center: "center", end: "flex-end" } as const;

export const FLEX_STYLE_RESET: StylePatch = {
  display: null,
  "flex-direction": null,
  "flex-wrap": null,
  gap: null,
  "row-gap": null,
  "column-gap": null,
  "align-items": null,
  "justify-content": null,
};

export function gapValues(declarations: DesignStyle): { row: string | undefined; column: string | undefined } {
  const style = sinceShorthand(declarations, "gap");
  const [row, column = row] = cssWords(style.gap);
  return { row: style["row-gap"] ?? row, column: style["column-gap"] ?? column };
}

export function flexGaps(style: DesignStyle): FlexGaps {
  const { row, column } = gapValues(style);
  return isRowDirection(style) ? { items: column, lines: row } : { items: row, lines: column };
}

export function flexGapCss(style: DesignStyle, change: Partial<FlexGaps>): StylePatch {
  const current = flexGaps(style);
  const items = flexGapValue(change.items ?? current.items);
  const wraps = style["flex-wrap"]?.startsWith("wrap");
  const lines = wraps ? flexGapValue(change.lines ?? current.lines ?? current.items) : items;
  const pair = isRowDirection(style) ? `${lines} ${items}` : `${items} ${lines}`;
  const gap = items === lines ? items : pair;
  return { gap: gap === "0px" ? null : gap, "row-gap": null, "column-gap": null };
}

export function flexGapValue(text: string | undefined): string {
  const value = text?.trim();
  if (!value || value.startsWith("-")) return "0px";
  const px = pxNumber(value);
  return px === null ? value : pxText(px);
}

export function alignKeyword(value = "stretch"): Alignment | "between" | "baseline" | "stretch" {
  if (value === "center") return "center";
  if (/^(flex-end|end|right|bottom)$/.test(value)) return "end";
  if (value === "space-between") return "between";
  if (/^(first |last )?baseline$/.test(value)) return "baseline";
  return value === "stretch" || value === "normal" ? "stretch" : "start";
}

function isSpaceBetween(style: DesignStyle): boolean {
  return alignKeyword(style["justify-content"]) === "between";
}

export function flexAlignment(style: DesignStyle): FlexAlignment {
  const main = shownAlignment(style["justify-content"]);
  const cross = shownAlignment(style["align-items"]);
  const [x, y] = isRowDirection(style) ? [main, cross] : [cross, main];
  return { x, y, between: isSpaceBetween(style), baseline: alignKeyword(style["align-items"]) === "baseline" };
}

function shownAlignment(value: string | undefined): Alignment {
  const keyword = alignKeyword(value);
  return keyword === "center" || keyword === "end" ? keyword : "start";
}

export function flexAlignCss(style: DesignStyle, x: Alignment, y: Alignment): StylePatch {
  const [main, cross] = isRowDirection(style) ? [x, y] : [y, x];
  const justify = main === "start" ? null : FLEX_KEYWORDS[main];
  return { "justify-content": isSpaceBetween(style) ? "space-between" : justify, "align-items": FLEX_KEYWORDS[cross] };
}

/** Whether earlier children are painted above later ones. */
export function isStackedByZ({ children = [] }: DesignNode): boolean {
  const levels = children.map((child) => Number(child.style["z-index"]));
  const isDescending = (level: number, index: number) => level < (levels[index - 1] ?? Number.POSITIVE_INFINITY);
  return levels.length > 1 && levels.every(Number.isInteger) && levels.every(isDescending);
}

export function setStackByZ(frame: DesignNode, isOn: boolean): DesignNode {
  const children = (frame.children ?? []).map((child, index, all) => ({
    ...child,
    style: setStyleEntries(child.style, { "z-index": isOn ? String(all.length - index) : null }),
  }));
  return { ...frame, children };
}
