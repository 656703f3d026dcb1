/*
 * Finds the main components of a design, and which of them use each other. A ref identifies a main component as "<board
 * id>/<node id>".
 */
import { COMPONENT_REF } from "@shared/design/ids";
import type { DesignNode, DesignProps } from "@shared/design/types";
import type { BoardTrees } from "../document/snapshot";
import { nodesOnPath } from "../layer-tree";

export type Mains = ReadonlyMap<string, DesignNode>;

export interface ComponentIndex {
  /** The main components in the branch, depth first and including its top layer. */
  readonly mains: readonly DesignNode[];
  /** The refs of all components that the branch's instances use, including those in props and overrides. */
  readonly refs: ReadonlySet<string>;
}

export interface ComponentEntry {
  readonly ref: string;
  readonly boardId: string;
  readonly name: string;
  readonly node: DesignNode;
}

const EMPTY_INDEX: ComponentIndex = { mains: [], refs: new Set() };
const indexByNode = new WeakMap<DesignNode, ComponentIndex>();

/**
 * Returns the components in a branch. Results are cached per node, so an edit only recomputes the path to the changed
 * layer.
 */
export function componentIndex(node: DesignNode): ComponentIndex {
  if (!node.children) return EMPTY_INDEX;
  const index = indexByNode.get(node) ?? buildIndex(node);
  indexByNode.set(node, index);
  return index;
}

function buildIndex(node: DesignNode): ComponentIndex {
  const below = (node.children ?? []).map(componentIndex).filter((index) => index !== EMPTY_INDEX);
  if (below.length === 0 && !node.component && !node.instanceOf) return EMPTY_INDEX;
  const overridden = Object.values(node.overrides ?? {}).flatMap(({ swap, props, detached }) => [
    ...refsIn({ swap: swap ?? "" }),
    ...refsIn(props),
    ...(detached ? componentIndex(detached).refs : []),
  ]);
  const own = node.instanceOf ? [node.instanceOf, ...refsIn(node.props), ...overridden] : [];
  return {
    mains: [...(node.component ? [node] : []), ...below.flatMap(({ mains }) => mains)],
    refs: new Set([...own, ...below.flatMap(({ refs }) => [...refs])]),
  };
}

function refsIn(props: DesignProps = {}): string[] {
  return Object.values(props).filter((value): value is string => COMPONENT_REF.test(String(value)));
}

export function componentRef(boardId: string, nodeId: string): string {
  return `${boardId}/${nodeId}`;
}

export function parseComponentRef(ref: string): { readonly boardId: string; readonly nodeId: string } {
  const [boardId = "", nodeId = ""] = ref.split("/");
  return { boardId, nodeId };
}

export function resolveComponentRef(artboards: BoardTrees, ref: string | undefined): DesignNode | undefined {
  return ref === undefined ? undefined : mainsByRef(artboards).get(ref);
}

export function componentsOf(artboards: BoardTrees, boardIds: Iterable<string>): ComponentEntry[] {
  return [...boardIds].flatMap((boardId) => {
    const tree = artboards.get(boardId);
    const mains = tree ? componentIndex(tree).mains : [];
    return mains.map((node) => ({ ref: componentRef(boardId, node.id), boardId, name: node.name, node }));
  });
}

const mainsByBoards = new WeakMap<BoardTrees, Mains>();

export function mainsByRef(artboards: BoardTrees): Mains {
  const mains =
    mainsByBoards.get(artboards) ??
    new Map(componentsOf(artboards, artboards.keys()).map(({ ref, node }) => [ref, node]));
  mainsByBoards.set(artboards, mains);
  return mains;
}

/** Returns the given refs, and the refs of all components that these components use or contain at any depth. */
export function dependencyRefs(refs: Iterable<string>, mains: Pick<Mains, "get">): Set<string> {
  const reached = new Set(refs);
  for (const ref of reached) {
    const main = mains.get(ref);
    const index = main ? componentIndex(main) : EMPTY_INDEX;
    for (const used of index.refs) reached.add(used);
    for (const { id } of index.mains) reached.add(componentRef(parseComponentRef(ref).boardId, id));
  }
  return reached;
}

/** Sorts boards so that each one comes after those whose main components it uses. */
export function inOrderOfUse(artboards: BoardTrees, boardIds: ReadonlySet<string>): string[] {
  return withUsedBoards(artboards, boardIds).filter((id) => boardIds.has(id));
}

/**
 * Returns the boards and, at any depth, those whose main components they use. Each board comes after those that it
 * uses.
 */
export function withUsedBoards(artboards: BoardTrees, boardIds: Iterable<string>): string[] {
  const reached = new Set<string>();
  function reach(id: string): string[] {
    if (reached.has(id)) return [];
    reached.add(id);
    const tree = artboards.get(id);
    const used = tree ? [...componentIndex(tree).refs].flatMap((ref) => reach(parseComponentRef(ref).boardId)) : [];
    return [...used, id];
  }
  return [...boardIds].flatMap(reach);
}

/** Returns the refs of the main components around a layer, the innermost first and including the layer itself. */
function enclosingMainRefs(artboards: BoardTrees, boardId: string, nodeId: string): string[] {
  const tree = artboards.get(boardId);
  const mains = tree ? nodesOnPath(tree, nodeId).filter(({ component }) => component) : [];
  return mains.map(({ id }) => componentRef(boardId, id)).reverse();
}

/** Whether an instance of `ref` inside the target layer would put a main component inside itself. */
export function wouldNestInItself(artboards: BoardTrees, boardId: string, targetId: string, ref: string): boolean {
  const enclosing = enclosingMainRefs(artboards, boardId, targetId);
  if (enclosing.length === 0) return false;
  const used = dependencyRefs([ref], mainsByRef(artboards));
  return enclosing.some((main) => used.has(main));
}

/** Returns a main component of the board that contains itself in `next` but did not in `previous`. */
export function findNewlySelfNested(previous: BoardTrees, next: BoardTrees, boardId: string): DesignNode | undefined {
  const containsItself = (artboards: BoardTrees, ref: string) => {
    const main = resolveComponentRef(artboards, ref);
    return main !== undefined && dependencyRefs(componentIndex(main).refs, mainsByRef(artboards)).has(ref);
  };
  const withInstances = componentsOf(next, [boardId]).filter(({ node }) => componentIndex(node).refs.size > 0);
  return withInstances.find(({ ref }) => containsItself(next, ref) && !containsItself(previous, ref))?.node;
}

/** Returns the number of a component's instances, including those inside other instances. */
export function countInstances(artboards: BoardTrees, ref: string): number {
  const countIn = (node: DesignNode | null): number =>
    node && componentIndex(node).refs.has(ref)
      ? (node.children ?? []).reduce((sum, child) => sum + countIn(child), node.instanceOf === ref ? 1 : 0)
      : 0;
  return [...artboards.values()].reduce((sum, tree) => sum + countIn(tree), 0);
}
