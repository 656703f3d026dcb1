/*
 * Updates references when main components are moved. Refs contain the ids of the board and the layer, and overrides
 * contain layer ids.
 */
import type { DesignNode, DesignOverride, DesignProps } from "@shared/design/types";
import { omitUndefined } from "@shared/design/values";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { keepEqualLayers } from "../equal-layers";
import { findNode, mapChildren, nodesOnPath, withFields } from "../layer-tree";
import { componentIndex, componentRef, mainsByRef, parseComponentRef } from "./component-graph";
import { copyId, findInstanceByLayerId } from "./copy-ids";

/** Layers together with the board that contains them. */
export interface PlacedLayers {
  readonly board: string;
  readonly layers: readonly DesignNode[];
}

/**
 * Updates instances to refer to the main components in `to`, which contains the layers of `from`, possibly with other
 * ids. A main component that still exists at its old place was copied, and keeps its instances. `refreshInstances` then
 * rebuilds the instances' layers in the same commit.
 */
export function updateRefsToMovedMains(artboards: BoardTrees, from: PlacedLayers, to: PlacedLayers): BoardTrees {
  const pairs = pairLayers(from.layers, to.layers);
  const moves = pairs
    .filter(([old]) => old.component && !mainsByRef(artboards).has(componentRef(from.board, old.id)))
    .map(([old, moved]) => [componentRef(from.board, old.id), componentRef(to.board, moved.id)] as const);
  if (moves.length === 0) return artboards;
  const refs = new Map(moves);
  const ids = new Map(pairs.map(([old, moved]) => [old.id, moved.id]));
  const movedRef = (ref: string) => refs.get(ref) ?? ref;
  const movedProps = (props: DesignProps | undefined) =>
    props &&
    Object.fromEntries(
      Object.entries(props).map(([name, value]) => [name, typeof value === "string" ? movedRef(value) : value]),
    );

  function movedId(id: string): string {
    const old = findInstanceByLayerId(from.layers, id);
    return ids.get(id) ?? (old ? copyId(ids.get(old.id) ?? old.id, id.slice(old.id.length + 1)) : id);
  }

  function movedKey(instance: DesignNode, key: string): string {
    if (refs.has(instance.instanceOf ?? "")) return movedId(key);
    const id = copyId(instance.id, key);
    const nested = nodesOnPath(instance, id).find((layer) => layer.id !== id && refs.has(layer.instanceOf ?? ""));
    if (!nested) return key;
    return copyId(nested.id.slice(instance.id.length + 1), movedId(id.slice(nested.id.length + 1)));
  }

  function movedOverride({ swap, props, detached, ...fields }: DesignOverride): DesignOverride {
    const moved = {
      swap: swap && movedRef(swap),
      props: movedProps(props),
      detached: detached && updateReferences(detached),
    };
    return omitUndefined({ ...fields, ...moved });
  }

  function updateReferences(node: DesignNode): DesignNode {
    if (!node.instanceOf) {
      const properties = node.properties?.map((property) =>
        property.preferred ? { ...property, preferred: property.preferred.map(movedRef) } : property,
      );
      return withFields(mapChildren(node, updateReferences), { properties });
    }
    if (![...componentIndex(node).refs].some((ref) => refs.has(ref))) return node;
    const overrides =
      node.overrides &&
      Object.fromEntries(
        Object.entries(node.overrides).map(([key, override]) => [movedKey(node, key), movedOverride(override)]),
      );
    return withFields(node, { instanceOf: movedRef(node.instanceOf), props: movedProps(node.props), overrides });
  }

  return mapTrees(artboards, (tree) => keepEqualLayers(tree, updateReferences(tree)));
}

/**
 * Updates the instances of main components that an agent has moved. An agent leaves an instance of the component at its
 * old place, and does not always update the other instances. These then refer to the same component as that instance.
 */
export function followReplacedMains(artboards: BoardTrees): BoardTrees {
  const mains = mainsByRef(artboards);
  function movedRef(ref: string): string {
    const { boardId, nodeId } = parseComponentRef(ref);
    const tree = mains.has(ref) ? undefined : artboards.get(boardId);
    const replacement = tree && findNode(tree, nodeId)?.instanceOf;
    return replacement && mains.has(replacement) ? replacement : ref;
  }
  function followMain(node: DesignNode): DesignNode {
    if ([...componentIndex(node).refs].every((ref) => mains.has(ref))) return node;
    if (!node.instanceOf) return mapChildren(node, followMain);
    return withFields(node, { instanceOf: movedRef(node.instanceOf) });
  }
  return mapTrees(artboards, followMain);
}

/**
 * Returns pairs of corresponding layers. Layers inside instances are left out, because their ids depend on their
 * instance's id.
 */
function pairLayers(from: readonly DesignNode[] = [], to: readonly DesignNode[] = []): [DesignNode, DesignNode][] {
  return from.flatMap((old, index): [DesignNode, DesignNode][] => {
    const moved = to[index];
    return moved ? [[old, moved], ...(old.instanceOf ? [] : pairLayers(old.children, moved.children))] : [];
  });
}
