import type { DesignNode } from "@shared/design/types";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { descendantsOf, findNode, mapChildren, updateNode, withFields } from "../layer-tree";
import { componentIndex, componentRef, mainsByRef, parseComponentRef } from "./component-graph";
import { renamePropertyLayer } from "./edit-main";
import { findCounterpart, getOverride } from "./overrides";
import { ownLayers } from "./property-layers";
import { createRefresher } from "./refresh-instances";
import { chosenVariant } from "./variants";

/**
 * Updates what refers to the layers of main components that another program has changed. Agents give layers new names
 * and ids, for example when they add variants. Properties refer to layers by name, and overrides by id, so the instances
 * would lose the texts and pictures that the user has given them.
 */
export function followRewrittenMains(previous: BoardTrees, read: BoardTrees): BoardTrees {
  const next = followMovedMains(read);
  const formerMains = mainsByRef(previous);
  const isRewritten = ([ref, main]: readonly [string, DesignNode]) => (formerMains.get(ref) ?? main) !== main;
  if (![...mainsByRef(next)].some(isRewritten)) return next;

  const artboards = mapTrees(next, (tree, boardId) =>
    componentIndex(tree).mains.reduce((renamed, { id }) => {
      const former = formerMains.get(componentRef(boardId, id));
      return former ? updateNode(renamed, id, (main) => withRenamedPropertyLayers(main, former)) : renamed;
    }, tree),
  );
  const { lookup } = createRefresher(artboards);
  function moveOverrides(node: DesignNode): DesignNode {
    if (componentIndex(node).refs.size === 0) return node;
    if (!node.instanceOf) return mapChildren(node, moveOverrides);
    const [former, main] = [formerMains.get(node.instanceOf), lookup(node.instanceOf)];
    if (!node.overrides || !former || !main || former === main) return node;
    return withMovedOverrides(node, chosenVariant(former, node.props), chosenVariant(main, node.props));
  }
  return mapTrees(artboards, moveOverrides);
}

/** If a main component was replaced by an instance of another one, its other instances get that one too. */
function followMovedMains(artboards: BoardTrees): BoardTrees {
  const mains = mainsByRef(artboards);
  function movedRef(ref: string): string {
    const { boardId, nodeId } = parseComponentRef(ref);
    const tree = mains.has(ref) ? undefined : artboards.get(boardId);
    const replacement = tree && findNode(tree, nodeId)?.instanceOf;
    return replacement && mains.has(replacement) ? replacement : ref;
  }
  function followMain(node: DesignNode): DesignNode {
    if ([...componentIndex(node).refs].every((ref) => mains.has(ref))) return node;
    return node.instanceOf
      ? withFields(node, { instanceOf: movedRef(node.instanceOf) })
      : mapChildren(node, followMain);
  }
  return mapTrees(artboards, followMain);
}

function withRenamedPropertyLayers(main: DesignNode, former: DesignNode): DesignNode {
  const layers = ownLayers(main);
  return (main.properties ?? []).reduce((next, { layer: from }) => {
    const controlled = [...ownLayers(former).values()].filter(({ name }) => name === from);
    const to = controlled.map(({ id }) => layers.get(id)?.name).find((name) => name !== undefined && name !== from);
    return to === undefined ? next : renamePropertyLayer(next, from, to);
  }, main);
}

/** Moves the overrides of layers that have disappeared to new layers with the same names. */
function withMovedOverrides(instance: DesignNode, from: DesignNode, to: DesignNode): DesignNode {
  function movedKey(key: string): string {
    const layer = findNode(from, key);
    if (!layer || findNode(to, key)) return key;
    const counterpart = findCounterpart(from, key, to);
    if (!counterpart || findNode(from, counterpart.id) || getOverride(instance, counterpart.id)) return key;
    // With another number of layers of this name, the texts could end up in the wrong ones.
    const [before, after] = [from, to].map((tree) => descendantsOf(tree).filter(({ name }) => name === layer.name));
    return before?.length === after?.length ? counterpart.id : key;
  }
  const entries = Object.entries(instance.overrides ?? {});
  const moved = entries.map(([key, override]) => [movedKey(key), override] as const);
  if (moved.every(([key], index) => key === entries[index]?.[0])) return instance;
  return withFields(instance, { overrides: Object.fromEntries(moved) });
}
