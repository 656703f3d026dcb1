import type { DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import { ownStyle } from "../../model/components/instance-styles";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { hasSameFields } from "../../model/equal-layers";
import { withFields } from "../../model/layer-tree";
import { boardEntryIn, boardNameIn, isSameTree, placementsOf } from "./boards";
import type { TurnSnapshots } from "./undo-turn";

export type ChangeKind = "added" | "changed" | "removed";

/** A change that the user can view, keep or undo on its own. */
export interface ReviewChange {
  readonly key: string;
  readonly board: string;
  readonly boardName: string;
  /** The id of the changed layer; null for a change of the board itself. */
  readonly node: string | null;
  readonly name: string;
  readonly kind: ChangeKind;
}

/** Returns the changes between two snapshots. With `current`, only those that are still in the design. */
export function reviewChanges({ before, after }: TurnSnapshots, current?: DesignSnapshot): readonly ReviewChange[] {
  const changes = touchedBoards({ before, after }).flatMap((board) => boardChanges(board, { before, after }));
  return current ? changes.filter((change) => changeStillHolds(change, before, current)) : changes;
}

/**
 * Returns the ids of changed boards, in page order. Trees are compared by identity alone, because most boards of a
 * large design are unchanged.
 */
function touchedBoards({ before, after }: TurnSnapshots): string[] {
  const isSameManifest = before.manifest === after.manifest;
  const sources = new Set<ReadonlyMap<string, unknown>>([
    placementsOf(after.manifest),
    placementsOf(before.manifest),
    before.artboards,
    after.artboards,
  ]);
  const touched = new Set<string>();
  for (const boards of sources) {
    for (const id of boards.keys()) {
      const isSameTree = before.artboards.get(id) === after.artboards.get(id);
      if (!isSameTree || !(isSameManifest || boardEntryIn(before, id) === boardEntryIn(after, id))) touched.add(id);
    }
  }
  return [...touched];
}

function boardChanges(board: string, { before, after }: TurnSnapshots): readonly ReviewChange[] {
  const [oldTree, tree] = [before.artboards.get(board), after.artboards.get(board)];
  const [oldEntry, entry] = [boardEntryIn(before, board), boardEntryIn(after, board)];
  const boardName = boardNameIn([after, before], board);
  const boardChange = (kind: ChangeKind): ReviewChange => ({
    key: board,
    board,
    boardName,
    node: null,
    name: boardName,
    kind,
  });
  if (!oldTree && !oldEntry) return [boardChange("added")];
  if (!tree && !entry) return [boardChange("removed")];

  const layers = isSameTree(oldTree, tree) ? [] : diffTreeNodes(oldTree ?? undefined, tree ?? undefined);
  return [
    ...(isDeepEqual(oldEntry, entry) ? [] : [boardChange("changed")]),
    ...layers.map(({ layer, kind }) => ({
      key: `${board}/${layer.id}`,
      board,
      boardName,
      node: layer.id,
      name: layer.name || layer.id,
      kind,
    })),
  ];
}

interface PlacedLayer {
  readonly layer: DesignNode;
  /** The id of the layer's parent; undefined for the root. */
  readonly parent: string | undefined;
}

type LayerIndex = ReadonlyMap<string, PlacedLayer>;

const indexOf = memoizeByIdentity((tree: DesignNode): LayerIndex => {
  const index = new Map<string, PlacedLayer>();
  function visit(node: DesignNode, parent: string | undefined): void {
    const layer = withoutMainParts(node);
    index.set(layer.id, { layer, parent });
    for (const child of layer.children ?? []) visit(child, layer.id);
  }
  visit(tree, undefined);
  return index;
});

/**
 * Returns a layer without the parts that it copies from its main component. Changes of these parts are not listed,
 * because undoing one would turn the old value into an override of the instance.
 */
export function withoutMainParts(layer: DesignNode): DesignNode {
  if (!layer.instanceOf) return layer;
  return withFields(layer, { tag: undefined, style: ownStyle(layer.style), children: undefined });
}

const EMPTY_INDEX: LayerIndex = new Map();

interface LayerChange {
  readonly layer: DesignNode;
  readonly kind: ChangeKind;
}

/**
 * Returns the layers that differ between two trees. If a whole branch was added or removed, only its top layer is
 * listed.
 */
function diffTreeNodes(before: DesignNode | undefined, after: DesignNode | undefined): readonly LayerChange[] {
  const old = before ? indexOf(before) : EMPTY_INDEX;
  const now = after ? indexOf(after) : EMPTY_INDEX;
  const isTopOfBranch = (parent: string | undefined, other: LayerIndex) => parent === undefined || other.has(parent);
  const present = [...now.values()].flatMap(({ layer, parent }): LayerChange[] => {
    if (!old.has(layer.id)) return isTopOfBranch(parent, old) ? [{ layer, kind: "added" }] : [];
    return isLayerChanged(layer.id, old, now) ? [{ layer, kind: "changed" }] : [];
  });
  const removed = [...old.values()].flatMap(({ layer, parent }): LayerChange[] =>
    !now.has(layer.id) && isTopOfBranch(parent, now) ? [{ layer, kind: "removed" }] : [],
  );
  return [...present, ...removed];
}

/**
 * Whether a layer itself has changed. Added, removed and moved children are listed as changes of their own, so only the
 * order of the other children counts.
 */
function isLayerChanged(id: string, before: LayerIndex, after: LayerIndex): boolean {
  const [old, now] = [before.get(id), after.get(id)];
  if (!old || !now) return Boolean(old) !== Boolean(now);
  if (old.parent !== now.parent) return true;
  if (old.layer === now.layer) return false;
  const keptChildren = ({ layer }: PlacedLayer) =>
    layer.children?.map((child) => child.id).filter((child) => before.get(child)?.parent === after.get(child)?.parent);
  return !hasSameFields(old.layer, now.layer) || !isDeepEqual(keptChildren(old) ?? [], keptChildren(now) ?? []);
}

/** Whether a change is still in the design and has not been undone in any way. */
function changeStillHolds(change: ReviewChange, before: DesignSnapshot, current: DesignSnapshot): boolean {
  const { board, node, kind } = change;
  const [oldTree, tree] = [before.artboards.get(board), current.artboards.get(board)];
  if (node === null) {
    if (kind === "changed") return !isDeepEqual(boardEntryIn(before, board), boardEntryIn(current, board));
    return Boolean(boardEntryIn(current, board)) === (kind === "added");
  }
  const now = tree ? indexOf(tree) : EMPTY_INDEX;
  if (kind !== "changed") return now.has(node) === (kind === "added");
  return now.has(node) && isLayerChanged(node, oldTree ? indexOf(oldTree) : EMPTY_INDEX, now);
}
