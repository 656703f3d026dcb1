import type { DesignNodeInput } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { type Block, findBlocks } from "./picture-blocks";

/** A board's root style and layers that resemble the coloured areas of a picture. */
export interface PictureLayers {
  readonly background: string;
  readonly layers: readonly DesignNodeInput[];
}

interface Placed {
  readonly block: Block;
  readonly children: Placed[];
}

/**
 * Converts a picture, scaled to the board's width, to layers. Returns undefined if it is not a PNG or has no coloured
 * areas.
 */
export function layersOfPicture(picture: Buffer, boardWidth: number): PictureLayers | undefined {
  const found = findBlocks(picture);
  if (!found || found.blocks.length === 0) return undefined;
  const coversPicture = ({ width, height }: Block) => width === found.width && height === found.height;
  const background = found.blocks.find(coversPicture)?.color ?? "#ffffff";
  const roots: Placed[] = [];
  const placed: Placed[] = [];
  for (const block of found.blocks) {
    if (coversPicture(block)) continue;
    const layer = { block, children: [] };
    const parent = placed.findLast((candidate) => containsBlock(candidate.block, block));
    (parent?.children ?? roots).push(layer);
    placed.push(layer);
  }
  if (placed.length === 0) return undefined;
  const scale = boardWidth / found.width;
  return { background, layers: inReadingOrder(roots).map((root) => toLayer(root, { x: 0, y: 0 }, scale)) };
}

function toLayer(
  { block, children }: Placed,
  origin: { readonly x: number; readonly y: number },
  scale: number,
): DesignNodeInput {
  const px = (length: number) => `${roundTo(length * scale, 1)}px`;
  return {
    type: "frame",
    name: children.length > 0 ? "Group" : "Block",
    style: {
      position: "absolute",
      left: px(block.x - origin.x),
      top: px(block.y - origin.y),
      width: px(block.width),
      height: px(block.height),
      "background-color": block.color,
      ...(block.radius > 1 && { "border-radius": px(block.radius) }),
    },
    children: inReadingOrder(children).map((child) => toLayer(child, block, scale)),
  };
}

function containsBlock(outer: Block, inner: Block): boolean {
  return (
    inner.x >= outer.x &&
    inner.y >= outer.y &&
    inner.x + inner.width <= outer.x + outer.width &&
    inner.y + inner.height <= outer.y + outer.height
  );
}

function inReadingOrder(layers: readonly Placed[]): readonly Placed[] {
  return layers.toSorted(({ block: one }, { block: other }) => one.y - other.y || one.x - other.x);
}
