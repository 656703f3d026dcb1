import { allArtboards } from "@shared/design/manifest";
import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import type { DesignFolder } from "./design-folder";
import { layersOf } from "./layer-tree";
import type { Selection } from "./page-prompts";

/** Thrown before any change if the design does not allow the requested edit. The message is for the user. */
export class ImpossibleEdit extends Error {}

export interface Design {
  readonly folder: DesignFolder;
  readonly manifest: DesignManifest;
  readonly selection: Selection | undefined;
}

export interface FoundLayers {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
  readonly layers: readonly DesignNode[];
}

export function findBoard(name: string, { manifest, selection }: Design): DesignArtboard {
  const boards = allArtboards(manifest);
  const board =
    name.toLowerCase() === "it"
      ? boards.find(({ id }) => id === selection?.boardId)
      : (boards.find((entry) => isSameName(entry.name, name)) ?? boards.find(({ id }) => id === name));
  if (board) return board;
  if (name.toLowerCase() === "it") throw new ImpossibleEdit("No board is selected, so I changed nothing.");
  throw new ImpossibleEdit(`There is no board “${name}”, so I changed nothing.`);
}

interface Search {
  /** The id of the board that is searched first, by default the selected one. */
  readonly firstBoard?: string;
  /**
   * What the caller edits. A board or frame can have the same name as a text, such as a screen and its title
   * "Settings". Edits of words and text styles then find the text, all others the board or frame.
   */
  readonly use?: "layer" | "text-style" | "words";
}

/**
 * Finds the selected layers, or a layer by name. A board's own name matches its root layer. If no layer has the name,
 * searches for a layer with this text: users see the text of a layer, and its name may still be an earlier text.
 */
export async function findLayers(
  name: string,
  design: Design,
  { firstBoard, use = "layer" }: Search = {},
): Promise<FoundLayers> {
  const { folder, manifest, selection } = design;
  const isSelection = name.toLowerCase() === "it";
  if (isSelection && !selection) throw new ImpossibleEdit("Nothing is selected, so I changed nothing.");
  const first = (isSelection ? undefined : firstBoard) ?? selection?.boardId;
  const boards = allArtboards(manifest);
  const ordered = [...boards.filter(({ id }) => id === first), ...boards.filter(({ id }) => id !== first)];
  let secondChoice: FoundLayers | undefined;
  for (const board of isSelection ? ordered.slice(0, 1) : ordered) {
    const tree = await folder.readBoard(board.id);
    if (!tree) continue;
    const all = layersOf(tree);
    if (isSelection) {
      const ids = selection?.layerIds.length ? selection.layerIds : [tree.id];
      const layers = all.filter(({ id }) => ids.includes(id));
      if (layers.length > 0) return { board, tree, layers };
      continue;
    }
    const named = isSameName(board.name, name) ? tree : all.find((layer) => isSameName(layer.name, name));
    const texts = all.filter(({ type }) => type === "text");
    const text =
      texts.find((layer) => isSameName(layer.name, name)) ?? texts.find((layer) => isSameName(layer.text ?? "", name));
    const best = { layer: named, "text-style": text ?? named, words: text }[use];
    if (best) return { board, tree, layers: [best] };
    const other = named ?? text;
    if (other) secondChoice ??= { board, tree, layers: [other] };
  }
  if (secondChoice) return secondChoice;
  throw new ImpossibleEdit(
    isSelection ? "The selected layer is gone, so I changed nothing." : `There is no “${name}”, so I changed nothing.`,
  );
}

/** Returns the first found frame. Throws if it cannot get layers of its own. */
export function frameOf(found: FoundLayers): DesignNode {
  const frame = found.layers.find(({ type }) => type === "frame");
  if (!frame) throw new ImpossibleEdit(`“${found.layers[0]?.name}” cannot hold other layers, so I changed nothing.`);
  if (frame.instanceOf || layersInInstances(found).has(frame)) throw new ImpossibleEdit(instanceNote(frame.name));
  return frame;
}

/** Throws if the found layers cannot be taken out of their board. */
export function assertRemovable(found: FoundLayers): void {
  const { board, tree, layers } = found;
  if (layers.includes(tree))
    throw new ImpossibleEdit(`“${board.name}” is a whole board. To remove it: remove board "${board.name}"`);
  const inInstances = layersInInstances(found);
  if (layers.some((layer) => inInstances.has(layer))) throw new ImpossibleEdit(instanceNote(namesOf(found)));
}

/** Throws if a found layer is inside an instance, because instances cannot store the fill of a drawing. */
export function assertFillable(found: FoundLayers): void {
  const inInstances = layersInInstances(found);
  if (found.layers.some((layer) => inInstances.has(layer)))
    throw new ImpossibleEdit(instanceNote(namesOf(found), "get another fill"));
}

/**
 * Returns the layers inside instances. They cannot be added or removed, because the editor rebuilds them from their
 * main components.
 */
function layersInInstances({ tree }: FoundLayers): ReadonlySet<DesignNode> {
  const instances = layersOf(tree).filter(({ instanceOf }) => instanceOf);
  return new Set(instances.flatMap((instance) => layersOf(instance).slice(1)));
}

function instanceNote(name: string, change = "get or lose layers"): string {
  return `“${name}” is an instance or part of one. Only its main component can ${change}, so I changed nothing.`;
}

export function namesOf({ layers }: FoundLayers): string {
  return layers.map(({ name }) => name).join("”, “");
}

function isSameName(one: string, other: string): boolean {
  return one.trim().toLowerCase() === other.trim().toLowerCase();
}
