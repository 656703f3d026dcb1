/*
 * CSS lengths such as `100vh` refer to the browser's window. On the canvas that is the app's own window, and in the
 * page of a picture it is the whole board, however long. Both use the size of one screen of the board instead.
 */
import { type BoardSize, presentViewport } from "./device-screen";
import type { DesignNode } from "./types";

/** How much taller than its device's screen a board must be to count as a page that scrolls. */
const LONG_PAGE = 1.5;
const HAS_UNIT = /\d[dls]?v(?:[wh]|min|max)\b/i;
/** Matches URLs and strings too, which must stay as they are. */
const VIEWPORT_LENGTH =
  /url\([^)]*\)?|"[^"]*"|'[^']*'|(?<![\w.#-])([+-]?(?:\d+(?:\.\d*)?|\.\d+))[dls]?(vw|vh|vmin|vmax)\b/gi;

/** CSS lengths by unit. */
type Units = Readonly<Record<string, string>>;

const VARIABLES: Units = Object.fromEntries(
  ["vw", "vh", "vmin", "vmax"].map((unit) => [unit, `var(--orvane-${unit})`]),
);

/** Replaces viewport units with the variables from `screenVariables`. */
export function withScreenVariables(css: string): string {
  return replaceUnits(css, VARIABLES);
}

/** Returns the variables that a board's element must have. */
export function screenVariables(board: BoardSize): Record<string, string> {
  return Object.fromEntries(Object.entries(screenUnits(board)).map(([unit, value]) => [`--orvane-${unit}`, value]));
}

/** Returns a function that replaces viewport units with pixels. */
export function unitsToPixels(board: BoardSize): (css: string) => string {
  const units = screenUnits(board);
  return (css) => replaceUnits(css, units);
}

export function mapStyleValues(layer: DesignNode, map: (css: string) => string): DesignNode {
  const style = Object.fromEntries(Object.entries(layer.style).map(([property, value]) => [property, map(value)]));
  const children = layer.children?.map((child) => mapStyleValues(child, map));
  return { ...layer, style, ...(children && { children }) };
}

export function mayHaveViewportUnits(text: string): boolean {
  return HAS_UNIT.test(text);
}

function replaceUnits(css: string, units: Units): string {
  if (!mayHaveViewportUnits(css)) return css;
  return css.replace(VIEWPORT_LENGTH, (text, count?: string, unit = "") =>
    count ? `calc(${count} * ${units[unit.toLowerCase()]})` : text,
  );
}

function screenUnits(board: BoardSize): Units {
  const screen = presentViewport(board);
  const { width } = board;
  const height = board.height > LONG_PAGE * screen.height ? screen.height : board.height;
  const percentOf = (length: number) => `${length / 100}px`;
  return {
    vw: percentOf(width),
    vh: percentOf(height),
    vmin: percentOf(Math.min(width, height)),
    vmax: percentOf(Math.max(width, height)),
  };
}
