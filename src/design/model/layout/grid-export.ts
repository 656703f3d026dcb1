import type { DesignStyle } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { isGridFrame } from "./frame-kinds";
import { equalTrackCount, gridGaps, gridTrackCount } from "./grid";

const MAX_TAILWIND_TRACKS = 12;

/** Returns the Tailwind class for one grid declaration; null if there is none. */
export function gridToTailwind(property: string, value: string): string | null {
  switch (property) {
    case "grid-template-columns":
      return tracksClass("grid-cols", value);
    case "grid-template-rows":
      return tracksClass("grid-rows", value);
    case "grid-column":
      return spanClass("col-span", value);
    case "grid-row":
      return spanClass("row-span", value);
    case "justify-items":
    case "justify-self":
      return /^(start|center|end|stretch)$/.test(value) ? `${property}-${value}` : null;
    default:
      return null;
  }
}

function tracksClass(prefix: string, template: string): string | null {
  if (template === "none") return `${prefix}-none`;
  const count = equalTrackCount(template);
  return count && count <= MAX_TAILWIND_TRACKS ? `${prefix}-${count}` : null;
}

function spanClass(prefix: string, value: string): string | null {
  if (/^1\s*\/\s*-1$/.test(value)) return `${prefix}-full`;
  const span = /^span\s+(\d+)$/.exec(value)?.[1];
  return span ? `${prefix}-${span}` : null;
}

export function swiftUiGrid(style: DesignStyle): string | null {
  const grid = countableGrid(style);
  if (!grid) return null;
  const columns = `Array(repeating: GridItem(.flexible(), spacing: ${grid.columnGap}), count: ${grid.count})`;
  return `LazyVGrid(columns: ${columns}, alignment: .leading, spacing: ${grid.rowGap})`;
}

/**
 * Returns the arguments of the Compose function `FlowRow`, which replaces the grid; null if the columns cannot be
 * counted.
 */
export function composeFlowRow(style: DesignStyle): string[] | null {
  const grid = countableGrid(style);
  if (!grid) return null;
  return [
    `maxItemsInEachRow = ${grid.count}`,
    `horizontalArrangement = Arrangement.spacedBy(${grid.columnGap}.dp)`,
    `verticalArrangement = Arrangement.spacedBy(${grid.rowGap}.dp)`,
  ];
}

function countableGrid(style: DesignStyle) {
  const count = isGridFrame({ style }) ? gridTrackCount(style["grid-template-columns"]) : 0;
  const { column, row } = gridGaps(style);
  return count === 0 ? null : { count, columnGap: roundTo(column), rowGap: roundTo(row) };
}
