import type { DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { inheritedStyle, ownStyle } from "../../model/components/instance-styles";
import { type DesignSnapshot, withManifest, withTree } from "../../model/document/snapshot";
import { hasSameFields, keepEqualLayers } from "../../model/equal-layers";
import {
  collectIds,
  findNode,
  findParent,
  insertNode,
  moveNode,
  removeNodes,
  updateNode,
} from "../../model/layer-tree";
import { isSameTree, placementsOf } from "./boards";
import { restoreOrder, undoReordering } from "./list-order";
import { type ReviewChange, withoutMainParts } from "./review-changes";
import { type TurnSnapshots, type UndoResult, undoAgentTurn } from "./undo-turn";

/** Undoes one change of a turn. This is refused if the same board or layer has been changed again since. */
export function undoOneChange(current: DesignSnapshot, turn: TurnSnapshots, change: ReviewChange): UndoResult {
  const { board, boardName, node, name, kind } = change;
  const isBroken = turn.after.artboards.get(board) === null;
  if (node === null || isBroken) {
    const before = withBoardFrom(turn.after, turn.before, board, kind === "changed");
    const undone = undoAgentTurn(current, { before, after: turn.after });
    const { manifest } = turn.before;
    // Snapshots are compared by identity, so use the object from before the turn if its content is back.
    if (!undone.ok || !isDeepEqual(undone.snapshot.manifest, manifest)) return undone;
    return { ok: true, snapshot: withManifest(undone.snapshot, manifest) };
  }
  const trees = {
    current: current.artboards.get(board),
    before: turn.before.artboards.get(board),
    after: turn.after.artboards.get(board),
  };
  const tree = trees.current && undoLayerChange(trees.current, trees.before, trees.after, node, kind);
  if (!tree) return { ok: false, changedSince: [`${boardName} › ${name}`] };
  return { ok: true, snapshot: withTree(current, board, keepEqualLayers(trees.before, tree)) };
}

type Tree = DesignNode | null | undefined;

/** Returns null if the layer has been changed again since. */
function undoLayerChange(
  tree: DesignNode,
  before: Tree,
  after: Tree,
  id: string,
  kind: ReviewChange["kind"],
): DesignNode | null {
  const [now, old, made] = [tree, before, after].map((each) => (each ? findNode(each, id) : undefined));
  const oldPlace = before ? findParent(before, id) : undefined;
  if (kind === "added") return now && now !== tree && isSameTree(now, made) ? removeNodes(tree, new Set([id])) : null;
  if (kind === "removed") {
    const taken = collectIds(tree);
    if (!old || !oldPlace || [...collectIds(old)].some((each) => taken.has(each))) return null;
    const isParentLeft = taken.has(oldPlace.parent.id);
    return isParentLeft
      ? insertNode(tree, oldPlace.parent.id, oldPlace.index, old)
      : insertNode(tree, tree.id, tree.children?.length ?? 0, old);
  }

  if (!now || !old || !made) return null;
  const isUneditedSince = (known: DesignNode) => hasSameFields(withoutMainParts(now), withoutMainParts(known));
  if (!isUneditedSince(made) && !isUneditedSince(old)) return null;
  const parentIds = [tree, before, after].map((each) => (each ? findParent(each, id)?.parent.id : undefined));
  const [parentNow, parentBefore, parentAfter] = parentIds;
  if (parentNow !== parentAfter && parentNow !== parentBefore) return null;
  const children = undoReordering(now.children ?? [], old.children ?? [], made.children ?? []);
  const restored = updateNode(tree, id, () => {
    if (now.instanceOf !== old.instanceOf) return old;
    const style = old.instanceOf ? { ...inheritedStyle(now.style), ...ownStyle(old.style) } : old.style;
    return old.children ? { ...old, style, children } : old;
  });
  if (!oldPlace || parentNow === parentBefore) return restored;
  return moveNode(restored, id, oldPlace.parent.id, oldPlace.index);
}

/** Returns the snapshot with one board taken from `source`: its place and, unless `keepsTree` is set, its layers. */
function withBoardFrom(
  snapshot: DesignSnapshot,
  source: DesignSnapshot,
  board: string,
  keepsTree: boolean,
): DesignSnapshot {
  const place = placementsOf(source.manifest).get(board);
  const home = snapshot.manifest.pages.find(({ id }) => id === place?.pageId) ?? snapshot.manifest.pages[0];
  const pages = snapshot.manifest.pages.map((page) => {
    const others = page.artboards.filter(({ id }) => id !== board);
    if (!place || page !== home) return others.length === page.artboards.length ? page : { ...page, artboards: others };
    const sourcePage = source.manifest.pages.find(({ id }) => id === place.pageId);
    return { ...page, artboards: restoreOrder(others, new Set([board]), sourcePage?.artboards ?? []) };
  });
  const placed = withManifest(snapshot, { ...snapshot.manifest, pages });
  if (keepsTree) return placed;
  const replaceIn = <Value>(map: ReadonlyMap<string, Value>, from: ReadonlyMap<string, Value>) =>
    new Map([...[...map].filter(([id]) => id !== board), ...[...from].filter(([id]) => id === board)]);
  return {
    ...placed,
    artboards: replaceIn(snapshot.artboards, source.artboards),
    errors: replaceIn(snapshot.errors, source.errors),
  };
}
