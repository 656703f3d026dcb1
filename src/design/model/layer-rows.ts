/*
 * The rows of the layer tree. There is no list of all rows: the number of rows in a branch is cached on its node. An
 * edit therefore only recounts the path to the changed layer, and scrolling and selecting take the same time on boards
 * of any size.
 */

import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { foldText } from "@/lib/text/fold-text";
import type { BoardTrees } from "./document/snapshot";
import { pathToNode } from "./layer-tree";
import type { DesignSelection } from "./selection";

export const LAYER_ROW_HEIGHT = 26;
const BOARD_ROW_GAP = 2;
/** The id of the board's own row in its set of collapsed rows. */
export const BOARD_ROW = "__board";

/** The ids of the collapsed layers, by board id. */
export type CollapsedSets = ReadonlyMap<string, ReadonlySet<string>>;

export interface TreeRow {
  readonly board: string;
  /** The row's layer; null for the board's own row. */
  readonly node: DesignNode | null;
  readonly name: string;
  readonly depth: number;
  readonly hasChildren: boolean;
  readonly open: boolean;
  readonly top: number;
  /** The row's position among its listed siblings, counted from 1, and the number of those siblings. */
  readonly position: number;
  readonly siblingCount: number;
}

export interface LayerRows {
  readonly height: number;
  /** The offset of the first board that matches the search text, or contains a match. */
  readonly firstMatch: number | undefined;
  /** Returns the rows that are at least partly between two vertical offsets. */
  between(top: number, bottom: number): TreeRow[];
  /** Returns the row of a layer, or of the board itself; undefined if it is not listed. */
  find(board: string, layerId: string | undefined): TreeRow | undefined;
}

/** The cached branches by board id. They are valid for as long as the board's `filter` stays the same. */
export type RowCache = Map<string, { readonly filter: string; readonly branches: WeakMap<DesignNode, Branch | null> }>;

interface Branch {
  readonly node: DesignNode;
  readonly rowCount: number;
  /** The listed child branches; empty while the branch is collapsed. */
  readonly children: readonly Branch[];
}

interface BoardBlock {
  readonly row: TreeRow;
  readonly root: Branch | null;
}

interface LayerRowsInput {
  readonly boards: readonly DesignArtboard[];
  readonly trees: BoardTrees;
  readonly collapsed: CollapsedSets;
  readonly selection: DesignSelection | null;
  /** The search text, in lower case. */
  readonly query: string;
}

export function buildLayerRows({ boards, trees, ...view }: LayerRowsInput, cache: RowCache): LayerRows {
  const { collapsed, selection, query } = view;
  let height = 0;
  const blocks = boards.map(({ id, name }, index): BoardBlock => {
    const tree = trees.get(id);
    const closed = tree ? closedRows(tree, collapsed.get(id), selection?.board === id ? selection.nodes : []) : [];
    const root = tree && !closed.includes(BOARD_ROW) ? rootBranch(id, tree, closed, query, cache) : null;
    const place = { depth: 0, top: height, position: index + 1, siblingCount: boards.length };
    height += (root?.rowCount ?? 1) * LAYER_ROW_HEIGHT + BOARD_ROW_GAP;
    return { root, row: { board: id, node: null, name, hasChildren: Boolean(tree), open: root !== null, ...place } };
  });

  function rowsBetween(top: number, bottom: number): TreeRow[] {
    const rows: TreeRow[] = [];
    function visit(row: TreeRow, { children }: Pick<Branch, "children">): void {
      if (row.top + LAYER_ROW_HEIGHT > top) rows.push(row);
      let offset = row.top + LAYER_ROW_HEIGHT;
      children.forEach((child, index) => {
        const end = offset + child.rowCount * LAYER_ROW_HEIGHT;
        if (end > top && offset < bottom) visit(childRow(row, child, offset, index, children.length), child);
        offset = end;
      });
    }
    for (const { row, root } of blocks) {
      const end = row.top + (root?.rowCount ?? 1) * LAYER_ROW_HEIGHT;
      if (end > top && row.top < bottom) visit(row, root ?? { children: [] });
    }
    return rows;
  }

  function findRow(board: string, layerId: string | undefined): TreeRow | undefined {
    const block = blocks.find(({ row }) => row.board === board);
    if (layerId === undefined) return block?.row;
    if (!block?.root) return undefined;
    let { row, root: branch } = block;
    for (const id of pathToNode(branch.node, layerId).slice(1)) {
      const siblings: readonly Branch[] = branch.children;
      const index = siblings.findIndex(({ node }) => node.id === id);
      const child = siblings[index];
      if (!child) return undefined;
      const top = row.top + (1 + countRows(siblings.slice(0, index))) * LAYER_ROW_HEIGHT;
      row = childRow(row, child, top, index, siblings.length);
      branch = child;
    }
    return row.node ? row : undefined;
  }

  const isMatch = ({ row, root }: BoardBlock) => foldText(row.name).includes(query) || root?.children.length;
  const firstMatch = query ? blocks.find(isMatch)?.row.top : undefined;
  return { height, firstMatch, between: rowsBetween, find: findRow };
}

/** Returns the collapsed rows, without those that contain a selected layer. */
function closedRows(
  tree: DesignNode,
  collapsed: ReadonlySet<string> | undefined,
  selected: readonly string[],
): string[] {
  if (!collapsed) return [];
  const forcedOpen = new Set(selected.flatMap((id) => [BOARD_ROW, ...pathToNode(tree, id).slice(0, -1)]));
  return [...collapsed].filter((id) => !forcedOpen.has(id));
}

function rootBranch(
  board: string,
  tree: DesignNode,
  closedIds: string[],
  query: string,
  cache: RowCache,
): Branch | null {
  const filter = JSON.stringify([query, closedIds]);
  const cached = cache.get(board);
  const branches = cached?.filter === filter ? cached.branches : new WeakMap<DesignNode, Branch | null>();
  cache.set(board, { filter, branches });
  const closed = new Set(query ? [] : closedIds);

  function branchOf(node: DesignNode): Branch | null {
    const known = branches.get(node);
    if (known !== undefined) return known;
    const children = closed.has(node.id) ? [] : (node.children ?? []).map(branchOf).filter((child) => child !== null);
    const isListed = node === tree || children.length > 0 || matchesQuery(node, query);
    const branch = isListed ? { node, children, rowCount: 1 + countRows(children) } : null;
    branches.set(node, branch);
    return branch;
  }
  return branchOf(tree);
}

function matchesQuery({ name, text = "" }: DesignNode, query: string): boolean {
  return !query || foldText(name).includes(query) || foldText(text).includes(query);
}

function countRows(branches: readonly Branch[]): number {
  return branches.reduce((sum, { rowCount }) => sum + rowCount, 0);
}

function childRow(parent: TreeRow, branch: Branch, top: number, index: number, siblingCount: number): TreeRow {
  const { node, children } = branch;
  return {
    board: parent.board,
    node,
    name: node.name,
    depth: parent.depth + 1,
    hasChildren: Boolean(node.children?.length),
    open: children.length > 0,
    top,
    position: index + 1,
    siblingCount,
  };
}
