/*
 * Finds the layers that correspond to each other in two variants, or in two components that were swapped. Overrides are
 * transferred between them.
 */
import type { DesignNode } from "@shared/design/types";
import { descendantsOf, findNode, nodesOnPath } from "../layer-tree";
import { copyId, findInstanceByLayerId } from "./copy-ids";
import { ownLayers } from "./property-layers";
import { variantsOf } from "./variants";

/**
 * Returns the override key in the variant `to` for the layer that has this key in another variant. If `to` has no such
 * layer, the key stays the same. If no variant has the layer, the result is undefined. Layers are matched through the
 * first variant if possible. Direct matches between any two variants can contradict each other, and two texts would
 * then be transferred to the same layer.
 */
export function keyInVariant(main: DesignNode, key: string, to: DesignNode): string | undefined {
  const variants = variantsOf(main);
  // A layer inside a swapped instance is not in the main component.
  const layer = findNode(main, key) ?? findInstanceByLayerId(variants, key);
  const from = layer && variants.find((variant) => findNode(variant, layer.id));
  if (!from || from === to) return from && key;
  const [first = main] = variants;
  const keyInFirst = from !== first && to !== first ? counterpartKey(from, key, first) : undefined;
  return (keyInFirst ? counterpartKey(first, keyInFirst, to) : counterpartKey(from, key, to)) ?? key;
}

/** Returns the override key in `to` for a layer of `from`. */
export function counterpartKey(from: DesignNode, key: string, to: DesignNode): string | undefined {
  return findCounterpart(from, key, to)?.id ?? swappedCounterpart(from, key, to);
}

/**
 * Returns the override key in `to` for a layer inside a swapped nested instance. Only that instance has a counterpart
 * in `to`, not the layer itself.
 */
export function swappedCounterpart(from: DesignNode, key: string, to: DesignNode): string | undefined {
  const swapped = findSwappedLayer(from, key);
  const instance = swapped && findCounterpart(from, swapped.instance.id, to);
  return instance && copyId(instance.id, swapped.key);
}

/**
 * Finds a layer that is not in the variant itself, because the user has swapped the component of a nested instance.
 * Returns that instance and the layer's key in it.
 */
export function findSwappedLayer(variant: DesignNode, key: string) {
  if (descendantsOf(variant).some(({ id }) => id === key)) return undefined;
  const instance = findInstanceByLayerId(variant.children ?? [], key);
  return instance && { instance, key: key.slice(instance.id.length + 1) };
}

/**
 * Returns the layer of `to` that corresponds to the layer `id` of `from`. Both have the same name. If several layers
 * have it, `pairNamesakes` decides.
 */
export function findCounterpart(from: DesignNode, id: string, to: DesignNode): DesignNode | undefined {
  const path = nodesOnPath(from, id);
  const layer = path.at(-1);
  if (!layer || layer === from) return layer && to;
  const nested = path.slice(1, -1).find(({ instanceOf }) => instanceOf);
  const nestedCounterpart = nested && findCounterpart(from, nested.id, to);
  const counterpart = nestedCounterpart && findCounterpart(nested, id, nestedCounterpart);
  if (counterpart) return counterpart;

  const findAmong = (scope: string, layersIn: (tree: DesignNode) => Iterable<DesignNode>) => {
    const namesakesIn = (tree: DesignNode) =>
      [...layersIn(tree)]
        .filter(({ name }) => name === layer.name)
        .map((namesake) => ({ layer: namesake, frame: frameOf(tree, namesake) }));
    const known = knownPairs(from, to);
    const key = `${scope} ${layer.name}`;
    const pairs = known.get(key) ?? pairNamesakes(namesakesIn(from), namesakesIn(to));
    known.set(key, pairs);
    return pairs.get(layer);
  };
  return findAmong("own", (tree) => ownLayers(tree).values()) ?? findAmong("all", descendantsOf);
}

type LayerPairs = Map<DesignNode, DesignNode>;

const pairsByTrees = new WeakMap<DesignNode, WeakMap<DesignNode, Map<string, LayerPairs>>>();

/**
 * Returns the cached results of `pairNamesakes` for two trees. Every override of every instance needs them, and
 * computing them each time would take seconds in a table with a hundred texts.
 */
function knownPairs(from: DesignNode, to: DesignNode): Map<string, LayerPairs> {
  const byTarget = pairsByTrees.get(from) ?? new WeakMap<DesignNode, Map<string, LayerPairs>>();
  pairsByTrees.set(from, byTarget);
  const pairs = byTarget.get(to) ?? new Map<string, LayerPairs>();
  byTarget.set(to, pairs);
  return pairs;
}

interface Namesake {
  readonly layer: DesignNode;
  readonly frame: string;
}

/**
 * Pairs the layers of one name in two variants. All drawn texts have the same name at first, so further criteria are
 * needed. They are applied in this order:
 * - the same content in the same frame
 * - the same content
 * - the same frame
 * - the same font size and weight
 * - the same frame, even if it contains more of these layers in one variant
 * - the same type
 *
 * All criteria but the fifth pair layers only if both variants have equally many that match.
 */
function pairNamesakes(layers: readonly Namesake[], others: readonly Namesake[]): LayerPairs {
  const pairs: LayerPairs = new Map();
  function pairBy(keyOf: (namesake: Namesake) => string | undefined, mustBeAsMany = true): void {
    const paired = new Set([...pairs].flat());
    const [left, right] = [layers, others].map((list) => list.filter(({ layer }) => !paired.has(layer)));
    for (const key of new Set(left?.map(keyOf))) {
      const [mine = [], theirs = []] = [left, right].map((list) => list?.filter((known) => keyOf(known) === key));
      if (key === undefined || (mustBeAsMany && mine.length !== theirs.length)) continue;
      for (const [index, { layer }] of theirs.entries()) if (mine[index]) pairs.set(mine[index].layer, layer);
    }
  }
  const contentOf = ({ layer: { text, src, instanceOf } }: Namesake) => text ?? src ?? instanceOf;
  pairBy((namesake) => contentOf(namesake) && `${namesake.frame} ${contentOf(namesake)}`);
  pairBy(contentOf);
  pairBy(({ frame }) => frame);
  pairBy(({ layer: { style } }) => `${style["font-size"]} ${style["font-weight"]}`);
  pairBy(({ frame }) => frame, false);
  pairBy(({ layer }) => layer.type);
  return pairs;
}

/** Returns the names of the frames around a layer, each with its place among the siblings of that name. */
function frameOf(tree: DesignNode, layer: DesignNode): string {
  const path = nodesOnPath(tree, layer.id).slice(0, -1);
  const places = path.slice(1).map((frame, level) => {
    const namesakes = path[level]?.children?.filter(({ name }) => name === frame.name);
    return [frame.name, namesakes?.indexOf(frame)];
  });
  return JSON.stringify(places);
}
