import type { DesignContent, OpenedDesign } from "@shared/bridge/design";
import { reapplyBoardEdit } from "@shared/design/canvas-page/layer-changes";
import { ARTBOARDS_DIR, artboardFileName, MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { allArtboards } from "@shared/design/manifest";
import { mergeManifests } from "@shared/design/manifest-merge";
import { mergeTokenFile } from "@shared/design/tokens/token-merge";
import type { DesignNode } from "@shared/design/types";
import { isShallowEqual, reuseUnchanged } from "@/lib/records/structural-sharing";
import { withUsedBoards } from "../components/component-graph";
import { hasSameFields } from "../equal-layers";
import { findNode } from "../layer-tree";
import { deriveBoards } from "./derive-boards";
import type { DesignSnapshot, DirtyParts } from "./snapshot";

type Trees = ReadonlyMap<string, DesignNode>;

/** Converts a loaded design to a snapshot. `skipped` contains the trees of the boards that were not read. */
export function toSnapshot({ manifest, artboards, errors, tokens }: DesignContent, skipped?: Trees): DesignSnapshot {
  const trees = new Map(Object.entries(artboards));
  for (const { id } of allArtboards(manifest)) {
    const tree = skipped?.get(id);
    if (tree) trees.set(id, tree);
  }
  return { manifest, tokens, artboards: trees, errors: new Map(Object.entries(errors)) };
}

/**
 * Returns the saved boards that need not be read again after these files have changed. There are none if a whole folder
 * may have changed.
 */
export function untouchedBoards(snapshot: DesignSnapshot, unsaved: DirtyParts, files: readonly string[]): Trees {
  const prefix = `${ARTBOARDS_DIR}/`;
  const changed = new Set(files.map((file) => file.toLowerCase())); // Some file systems ignore case.
  const isPart = (file: string) => file.startsWith(prefix) || file === MANIFEST_FILE || file === TOKENS_FILE;
  if (!files.every(isPart)) return new Map();
  const isChanged = (id: string) => unsaved.boards.includes(id) || changed.has(prefix + artboardFileName(id));
  // Another running app saves main components and their instances one after the other. If only some of them were read,
  // the differences would count as edits of the instances.
  const { artboards } = snapshot;
  const related = [...artboards.keys()].filter((id) => withUsedBoards(artboards, [id]).some(isChanged));
  const read = new Set(withUsedBoards(artboards, related));
  return new Map([...artboards].flatMap(([id, tree]) => (tree && !read.has(id) ? [[id, tree]] : [])));
}

/** The parts of a design that are shared by all boards. */
export type SharedParts = Pick<DesignSnapshot, "manifest" | "tokens">;

export interface UnsavedParts extends DirtyParts {
  /**
   * The manifest and tokens that the editor last read or wrote. By comparison with them, the changes of other programs
   * are merged into unsaved ones.
   */
  readonly saved?: SharedParts;
  readonly boardEdits?: OpenedDesign["boardEdits"];
}

export interface MergedDesign {
  readonly snapshot: DesignSnapshot;
  /** The boards whose files must be written to match the snapshot, such as boards with derived changes. */
  readonly synced: readonly string[];
}

/**
 * Merges a design read from disk with the editor's design: unsaved parts are kept, and all others are taken from disk.
 * Equal parts keep the editor's object, so that they are neither rendered nor written again.
 */
export function mergeReloadedDesign(
  disk: DesignSnapshot,
  latest: DesignSnapshot | null,
  unsaved: UnsavedParts,
  derive = deriveBoards,
): MergedDesign {
  const edited = latest && reapplyBoardEdits(latest, unsaved);
  const merged = edited ? keepUnsavedParts(disk, edited, unsaved) : disk;
  const derived = derive(latest ?? withoutBoardEdits(merged, unsaved), merged, "reload");
  // Another program may have deleted the file of a board that only the editor's manifest lists.
  const synced = [...merged.artboards.keys()].filter(
    (id) => !disk.artboards.has(id) || edited?.artboards.get(id) !== latest?.artboards.get(id),
  );
  if (derived === merged) return { snapshot: merged, synced };

  const artboards = new Map(merged.artboards);
  for (const [id, tree] of derived.artboards) {
    const shared = tree && shareEqualLayers(artboards.get(id), tree);
    if (shared === artboards.get(id)) continue;
    artboards.set(id, shared);
    synced.push(id);
  }
  return { snapshot: { ...merged, artboards }, synced };
}

/** Applies the changes that other programs made to boards' HTML pages to the unsaved states of those boards. */
function reapplyBoardEdits(latest: DesignSnapshot, { boards, boardEdits = {} }: UnsavedParts): DesignSnapshot {
  const artboards = new Map(latest.artboards);
  for (const [id, edit] of Object.entries(boardEdits)) {
    const tree = artboards.get(id);
    if (tree && boards.includes(id)) artboards.set(id, shareEqualLayers(tree, reapplyBoardEdit(tree, edit)));
  }
  return { ...latest, artboards };
}

/**
 * Returns the design as it was before other programs edited its boards. When a design is read for the first time, this
 * replaces the missing previous snapshot. Without one, edits inside instances and of bound texts would be lost.
 */
function withoutBoardEdits(disk: DesignSnapshot, { boardEdits = {} }: UnsavedParts): DesignSnapshot {
  const edited = Object.entries(boardEdits).map(([id, { before }]) => [id, before] as const);
  return edited.length > 0 ? { ...disk, artboards: new Map([...disk.artboards, ...edited]) } : disk;
}

function keepUnsavedParts(disk: DesignSnapshot, latest: DesignSnapshot, unsaved: UnsavedParts): DesignSnapshot {
  const artboards = new Map<string, DesignNode | null>();
  const errors = new Map(disk.errors);
  for (const [id, tree] of disk.artboards) artboards.set(id, tree && shareEqualLayers(latest.artboards.get(id), tree));
  for (const id of unsaved.boards) {
    const tree = latest.artboards.get(id);
    if (tree === undefined) artboards.delete(id);
    else artboards.set(id, tree);
    errors.delete(id);
  }
  const { saved = disk } = unsaved;
  const tokens = unsaved.tokens ? mergeTokenFile(saved.tokens, latest.tokens, disk.tokens) : disk.tokens;
  const manifest = unsaved.manifest
    ? mergeManifests(saved.manifest, latest.manifest, disk.manifest)
    : reuseUnchanged(latest.manifest, disk.manifest);
  // The manifest on disk may not list a new board yet, even though the board's file has been written.
  for (const { id } of allArtboards(manifest)) {
    const tree = latest.artboards.get(id);
    if (!disk.artboards.has(id) && tree !== undefined) artboards.set(id, tree);
  }
  return { manifest, artboards, errors, tokens };
}

/** Returns `node` with every subtree replaced by the object in `known` that has the same id, if the two are equal. */
function shareEqualLayers(known: DesignNode | null | undefined, node: DesignNode): DesignNode {
  if (!known || known === node) return node;
  const children = node.children?.map((child) => shareEqualLayers(known, child));
  const previous = findNode(known, node.id);
  if (previous && isShallowEqual(previous.children, children) && hasSameFields(previous, node)) return previous;
  return children ? { ...node, children } : node;
}
