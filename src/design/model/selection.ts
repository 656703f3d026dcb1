import type { DesignNode } from "@shared/design/types";
import { findNode, findParent } from "./layer-tree";

export interface DesignSelection {
  readonly board: string;
  /**
   * The ids of the selected layers of that board, in the order in which they were selected. Empty if the board itself
   * is selected.
   */
  readonly nodes: readonly string[];
  /**
   * The ids of all selected boards. Set only if several are selected; `board` is then the first of them, and `nodes` is
   * empty.
   */
  readonly boards?: readonly string[];
  /**
   * Set if the selected layers no longer exist, or if the user has only drawn on the board. They have not selected the
   * board itself, so no key may remove, move or resize it.
   */
  readonly isVacated?: true;
}

/** Identifies a layer. Layer ids are unique only within their board. */
export interface LayerRef {
  readonly board: string;
  readonly node: string;
}

/** Creates a selection of whole boards; null if there are none. */
export function boardsSelection(boards: readonly string[]): DesignSelection | null {
  const [board] = boards;
  if (board === undefined) return null;
  return boards.length === 1 ? { board, nodes: [] } : { board, nodes: [], boards };
}

export function selectedBoardIds(selection: DesignSelection): readonly string[] {
  return selection.boards ?? [selection.board];
}

export function isSelectable(node: DesignNode): boolean {
  return !node.hidden && !node.locked;
}

/**
 * Returns the layers for "select all": the selectable children of the given layers' parents, or of the root if no
 * layers are given.
 */
export function selectableSiblings(tree: DesignNode, ids: readonly string[]): string[] {
  const parents = ids.length === 0 ? [tree] : distinctParents(tree, ids);
  return parents.flatMap(({ children = [] }) => children.filter(isSelectable).map(({ id }) => id));
}

/** Returns the parents of the layers, without duplicates and without the root. */
export function parentsOfSelection(tree: DesignNode, ids: readonly string[]): string[] {
  return distinctParents(tree, ids).flatMap((parent) => (parent === tree ? [] : [parent.id]));
}

function distinctParents(tree: DesignNode, ids: readonly string[]): DesignNode[] {
  return [...new Set(ids.flatMap((id) => findParent(tree, id)?.parent ?? []))];
}

/**
 * Returns the next or previous selectable sibling, wrapping around at the end. Without an id, it is the first or last
 * selectable child of the root.
 */
export function cycleSelection(tree: DesignNode, id: string | null, direction: 1 | -1): string | null {
  const parent = id === null ? tree : findParent(tree, id)?.parent;
  const ids = (parent?.children ?? []).filter((child) => child.id === id || isSelectable(child)).map(({ id }) => id);
  if (id === null) return ids.at(direction === 1 ? 0 : -1) ?? null;
  if (ids.length < 2) return null;
  return ids.at((ids.indexOf(id) + direction) % ids.length) ?? null;
}

/**
 * Returns the given layers, followed by every selectable layer that has the type, tag and appearance of one of them.
 */
export function selectSameLook(tree: DesignNode, ids: readonly string[]): string[] {
  const looks = new Set(ids.flatMap((id) => findNode(tree, id) ?? []).map(lookOf));
  const matches = new Set(ids);
  function visit(node: DesignNode): void {
    if (node.hidden) return;
    if (!node.locked && looks.has(lookOf(node))) matches.add(node.id);
    node.children?.forEach(visit);
  }
  tree.children?.forEach(visit);
  return [...matches];
}

/** Matches properties that affect a layer's position or size, but not its appearance. */
const PLACEMENT_PROPERTY =
  /^(?:position|inset|left|top|right|bottom|z-index|(?:min-|max-)?(?:width|height)|margin(?:-.+)?|flex(?:-grow|-shrink|-basis)?|order|(?:align|justify|place)-self|grid-(?:area|column|row)(?:-start|-end)?|transform(?:-origin)?|translate|rotate|scale)$/;

function lookOf({ type, tag, style }: DesignNode): string {
  const declarations = Object.entries(style).filter(([property]) => !PLACEMENT_PROPERTY.test(property));
  return JSON.stringify([type, tag, declarations.sort()]);
}
