import type { DesignArtboard, DesignLink, DesignNode, DesignPage } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { clamp } from "@shared/values/clamp";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { type Box, distanceToBox, endOf, middleOf, type Point } from "../geometry";
import { mapChildren } from "../layer-tree";

/** The link target that returns to the previously shown board. */
export const BACK = "back";

export interface LinkedLayer {
  readonly id: string;
  readonly link: DesignLink;
}

const linksByNode = new WeakMap<DesignNode, readonly LinkedLayer[]>();

/** Returns the visible layers that have a link, parents first. */
export function linkedLayers(node: DesignNode | null | undefined): readonly LinkedLayer[] {
  if (!node || node.hidden) return [];
  const { id, link, children = [] } = node;
  const links = linksByNode.get(node) ?? [...(link ? [{ id, link }] : []), ...children.flatMap(linkedLayers)];
  linksByNode.set(node, links);
  return links;
}

export function setNodeLink(node: DesignNode, link: DesignLink | undefined): DesignNode {
  if (isShallowEqual(node.link, link)) return node;
  const { link: _replaced, ...rest } = node;
  return link ? { ...rest, link } : rest;
}

/** Sets the target of a layer's link and keeps its transition. */
export function linkNodeTo(node: DesignNode, to: string): DesignNode {
  return setNodeLink(node, { to, transition: node.link?.transition ?? (to === BACK ? "instant" : "slide") });
}

/** Makes the links of a tree lead to other boards. `boards` contains the new board's id by the id of the old one. */
export function relinkLayers(node: DesignNode, boards: ReadonlyMap<string, string>): DesignNode {
  const layer = mapChildren(node, (child) => relinkLayers(child, boards));
  const to = layer.link && boards.get(layer.link.to);
  return layer.link && to ? setNodeLink(layer, { ...layer.link, to }) : layer;
}

export function startBoardOf({ artboards, start }: DesignPage): DesignArtboard | undefined {
  return artboards.find(({ id }) => id === start) ?? artboards[0];
}

/** Returns the topmost board at a page point, unless it is the board of the link's source. */
export function boardAtPoint(
  point: Point,
  boards: readonly DesignArtboard[],
  sourceId: string,
): DesignArtboard | undefined {
  const board = boards.findLast((box) => distanceToBox(point, box) === 0);
  return board?.id === sourceId ? undefined : board;
}

/** Returns a curve from a side of one box to the opposite side of another. */
export function linkArrowPath(from: Box, to: Box): { readonly d: string; readonly start: Point } {
  const goesRight = middleOf(to, "x") >= middleOf(from, "x");
  const start = { x: goesRight ? endOf(from, "x") : from.x, y: middleOf(from, "y") };
  const margin = Math.min(16, to.height / 2);
  const end = { x: goesRight ? to.x : endOf(to, "x"), y: clamp(start.y, to.y + margin, endOf(to, "y") - margin) };
  const handle = Math.max(40, 0.45 * Math.abs(end.x - start.x)) * (goesRight ? 1 : -1);
  const formatPoint = ({ x, y }: Point, shift = 0) => `${roundTo(x + shift, 1)} ${roundTo(y, 1)}`;
  return {
    d: `M${formatPoint(start)} C${formatPoint(start, handle)} ${formatPoint(end, -handle)} ${formatPoint(end)}`,
    start,
  };
}
