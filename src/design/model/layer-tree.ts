import type { DesignNode } from "@shared/design/types";
import { omitUndefined } from "@shared/design/values";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { pxText } from "./css-values";
import { isAbsolute } from "./layout/frame-kinds";
import { type StylePatch, setStyleEntries } from "./style-patch";

/*
 * Pure operations on a board's tree. The result shares every branch that did not change, and an operation that changes
 * nothing returns the same tree.
 */

export interface LayerLocation {
  readonly parent: DesignNode;
  readonly index: number;
}

export function findNode(tree: DesignNode, id: string): DesignNode | undefined {
  return nodesOnPath(tree, id).at(-1);
}

/** Returns a layer's parent and its index there; undefined for the root and for unknown layers. */
export function findParent(tree: DesignNode, id: string): LayerLocation | undefined {
  const parent = nodesOnPath(tree, id).at(-2);
  const place = placesOf(tree).get(id);
  return parent && place && { parent, index: place.index };
}

/** Returns the ids from the root to the layer, including both; empty if the layer does not exist. */
export function pathToNode(tree: DesignNode, id: string): string[] {
  return nodesOnPath(tree, id).map((node) => node.id);
}

export function collectIds(tree: DesignNode): Set<string> {
  return new Set(placesOf(tree).keys());
}

export function updateNode(tree: DesignNode, id: string, update: (node: DesignNode) => DesignNode): DesignNode {
  const ancestors = nodesOnPath(tree, id);
  const node = ancestors.pop();
  if (!node) return tree;
  const updated = update(node);
  if (updated === node) return tree;

  const indexes = indexPath(tree, id) ?? [];
  const root = ancestors.reduceRight(
    (child, parent, level) => ({ ...parent, children: parent.children?.with(indexes[level] ?? 0, child) }),
    updated,
  );
  if (updated.id === id && updated.children === node.children) placesByTree.set(root, placesOf(tree));
  return root;
}

export function mapChildren(node: DesignNode, map: (child: DesignNode) => DesignNode): DesignNode {
  const children = node.children?.map((child) => map(child));
  return isShallowEqual(children, node.children) ? node : { ...node, children };
}

/** Returns all layers below a node, depth first. */
export function descendantsOf(node: DesignNode): DesignNode[] {
  return node.children?.flatMap((child) => [child, ...descendantsOf(child)]) ?? [];
}

/** Sets fields of a layer. Fields that are undefined are removed. */
export function withFields(node: DesignNode, fields: Partial<DesignNode>): DesignNode {
  const next = omitUndefined({ ...node, ...fields });
  return isShallowEqual(next, node) ? node : next;
}

export function setNodeStyle(tree: DesignNode, id: string, patch: StylePatch): DesignNode {
  return updateNode(tree, id, (node) => {
    const style = setStyleEntries(node.style, patch);
    return isShallowEqual(style, node.style) ? node : { ...node, style };
  });
}

export function removeNodes(tree: DesignNode, ids: ReadonlySet<string>): DesignNode {
  const children = tree.children?.filter(({ id }) => !ids.has(id)).map((child) => removeNodes(child, ids));
  return isShallowEqual(children, tree.children) ? tree : { ...tree, children };
}

/** Inserts layers in the given order. Only frames accept children. An index outside the list is clamped. */
export function insertNode(tree: DesignNode, parentId: string, index: number, ...nodes: DesignNode[]): DesignNode {
  return updateNode(tree, parentId, (parent) => {
    if (parent.type !== "frame" || nodes.length === 0) return parent;
    return { ...parent, children: (parent.children ?? []).toSpliced(Math.max(0, index), 0, ...nodes) };
  });
}

/** Moves a layer to another parent. `index` refers to the new parent's children before the move. */
export function moveNode(tree: DesignNode, id: string, parentId: string, index: number): DesignNode {
  const node = findNode(tree, id);
  const from = findParent(tree, id);
  const parent = findNode(tree, parentId);
  if (!node || !from || parent?.type !== "frame" || pathToNode(tree, parentId).includes(id)) return tree;

  const isSameParent = parent === from.parent;
  const slot = Math.max(0, Math.min(index, parent.children?.length ?? 0));
  const target = isSameParent && slot > from.index ? slot - 1 : slot;
  if (isSameParent && target === from.index) return tree;
  return insertNode(removeNodes(tree, new Set([id])), parentId, target, node);
}

/**
 * The maximum length of an id without its number, which leaves space for the number within the format's 64 characters.
 */
const MAX_ID_STEM = 56;

/** Creates an unused id from a name: "My Card!" becomes "my-card", or "my-card-2" if that is taken. */
export function uniqueNodeId(name: string, taken: ReadonlySet<string>): string {
  const stem = idStem(name);
  return numberedId(stem, firstFreeNumber(stem, taken, 1));
}

/** Copies a layer with new ids, which are added to `taken`. The copy of "card-2" is numbered like one of "card". */
export function cloneWithFreshIds(node: DesignNode, taken: Set<string>): DesignNode {
  const lastNumbers = new Map<string, number>();
  function clone(source: DesignNode): DesignNode {
    const stem = idStem(source.id.replace(/-\d+$/, ""));
    const number = firstFreeNumber(stem, taken, lastNumbers.get(stem) ?? 1);
    const id = numberedId(stem, number);
    lastNumbers.set(stem, number);
    taken.add(id);
    return source.children ? { ...source, id, children: source.children.map(clone) } : { ...source, id };
  }
  return clone(node);
}

function idStem(name: string): string {
  const slug = name.toLowerCase().replace(/[^a-z0-9-]+/g, "-");
  return slug.slice(0, MAX_ID_STEM).replace(/^-+|-+$/g, "") || "node";
}

function numberedId(stem: string, number: number): string {
  return number === 1 ? stem : `${stem}-${number}`;
}

function firstFreeNumber(stem: string, taken: ReadonlySet<string>, from: number): number {
  let number = from;
  while (taken.has(numberedId(stem, number))) number += 1;
  return number;
}

function stripPosition(node: DesignNode): DesignNode {
  const style = setStyleEntries(node.style, { position: null, left: null, top: null, right: null, bottom: null });
  return { ...node, style };
}

/**
 * Replaces sibling layers with a new frame that contains them in its flow. If the layers are not siblings, the tree is
 * unchanged and no id is returned.
 */
export function wrapInFrame(
  tree: DesignNode,
  ids: readonly string[],
  frame: Pick<DesignNode, "name" | "style">,
  taken: ReadonlySet<string> = collectIds(tree),
): { readonly tree: DesignNode; readonly id?: string } {
  const parents = new Set(ids.flatMap((id) => findParent(tree, id)?.parent ?? []));
  const [parent] = parents;
  if (!parent?.children || parents.size > 1) return { tree };

  const wrapped = new Set(ids);
  const layers = parent.children.filter(({ id }) => wrapped.has(id));
  const smallestOffset = (side: string) =>
    Math.min(...layers.map(({ style }) => Number.parseFloat(style[side] ?? "") || 0));
  const placement = { position: "absolute", left: pxText(smallestOffset("left")), top: pxText(smallestOffset("top")) };
  const id = uniqueNodeId("frame", taken);
  const wrapper: DesignNode = {
    id,
    type: "frame",
    name: frame.name,
    style: layers.every(isAbsolute) ? { ...frame.style, ...placement } : frame.style,
    children: layers.map((layer) => (isAbsolute(layer) ? stripPosition(layer) : layer)),
  };
  const index = parent.children.findIndex((child) => wrapped.has(child.id));
  return { tree: insertNode(removeNodes(tree, wrapped), parent.id, index, wrapper), id };
}

interface Place {
  /** The place of the layer's parent; undefined for the root. */
  readonly parent: Place | undefined;
  readonly index: number;
}

/**
 * The position of each layer by id, cached per tree. An edit that keeps the structure reuses the positions for the new
 * tree. The cost of each frame of a drag therefore depends on the layer's depth and not on the board's size.
 */
const placesByTree = new WeakMap<DesignNode, ReadonlyMap<string, Place>>();

function placesOf(tree: DesignNode): ReadonlyMap<string, Place> {
  const cached = placesByTree.get(tree);
  if (cached) return cached;
  const places = new Map<string, Place>();
  function visit(node: DesignNode, place: Place): void {
    if (!places.has(node.id)) places.set(node.id, place);
    for (const [index, child] of node.children?.entries() ?? []) visit(child, { parent: place, index });
  }
  visit(tree, { parent: undefined, index: 0 });
  placesByTree.set(tree, places);
  return places;
}

/** Returns the child indexes on the path from the root to the layer. */
function indexPath(tree: DesignNode, id: string): number[] | undefined {
  let place = placesOf(tree).get(id);
  if (!place) return undefined;
  const indexes: number[] = [];
  for (; place.parent; place = place.parent) indexes.unshift(place.index);
  return indexes;
}

/** Returns the layers from the root to the layer, including both. */
export function nodesOnPath(tree: DesignNode, id: string): DesignNode[] {
  const indexes = indexPath(tree, id);
  if (!indexes) return [];
  const nodes = [tree];
  for (const index of indexes) {
    const child = nodes.at(-1)?.children?.[index];
    if (child) nodes.push(child);
  }
  return nodes;
}
