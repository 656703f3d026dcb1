/* Finds places for new layers among the layers that the user has drawn at fixed positions. */
import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { FoundLayers } from "./find-layers";
import { isLaidOut } from "./layer-tree";

type Sized = Pick<DesignNode, "type" | "text" | "style">;

/** The distance from the layer above and from the left side of the frame, in pixels. */
const GAP = 16;

/**
 * Whether the layers of a frame are placed by offsets. On a board that has only drawn layers, this is so even if the
 * board has a layout: its flow starts under the first drawn layer, and the user cannot drag a single layer out of it.
 */
export function isPlacedFreely(frame: DesignNode, tree: DesignNode): boolean {
  return !isLaidOut(frame) || (frame === tree && hasOnlyDrawnLayers(frame));
}

/**
 * Returns the position at which a new layer overlaps none of the drawn layers in a frame: below the lowest one that has
 * room below it. Returns undefined if there is no room, or if the frame also has other layers.
 */
export function freePlaceIn(
  frame: DesignNode,
  layer: Sized,
  { tree, board }: Pick<FoundLayers, "tree" | "board">,
): DesignStyle | undefined {
  const shown = frame.children?.filter(({ hidden }) => !hidden) ?? [];
  // A mask clips all drawn layers that follow it.
  if (!isPlacedFreely(frame, tree) || !hasOnlyDrawnLayers(frame) || shown.some(({ mask }) => mask)) return undefined;
  const height = heightOf(layer);
  const frameHeight = frame === tree ? board.height : pixels(frame.style.height);
  const areas = shown.map((other) => areaOf(other, frameHeight));
  const isFree = (top: number) =>
    top + height <= frameHeight && areas.every((area) => area.bottom <= top || area.top >= top + height);
  const above = areas.filter(({ bottom }) => isFree(bottom + GAP)).sort((one, other) => other.bottom - one.bottom)[0];
  return above && { position: "absolute", left: `${Math.max(GAP, above.left)}px`, top: `${above.bottom + GAP}px` };
}

function hasOnlyDrawnLayers({ children = [] }: DesignNode): boolean {
  return children.length > 0 && children.every(({ style }) => style.position === "absolute");
}

/** Returns the area of a drawn layer. Sides that depend on its content or on constraints are NaN. */
function areaOf(layer: DesignNode, frameHeight: number) {
  const { left, top, bottom } = layer.style;
  const height = heightOf(layer);
  const start = top === undefined ? frameHeight - pixels(bottom) - height : pixels(top);
  return { left: pixels(left) || 0, top: start, bottom: Math.ceil(start + height) };
}

/**
 * Returns the height of a layer; NaN if it depends on other layers. That of a text is an estimate, because only the
 * editor can measure it.
 */
function heightOf({ type, text = "", style }: Sized): number {
  if (type !== "text" || style.height?.endsWith("px")) return pixels(style.height);
  const size = pixels(style["font-size"]) || 16;
  const lineLength = pixels(style.width) / (size / 2) || Number.POSITIVE_INFINITY;
  const lines = text.split("\n").map((line) => Math.max(1, Math.ceil(line.length / lineLength)));
  return lines.reduce((sum, count) => sum + count, 0) * size * 1.5;
}

function pixels(length = ""): number {
  return /^-?[\d.]+(?:px)?$/.test(length) ? Number.parseFloat(length) : Number.NaN;
}
