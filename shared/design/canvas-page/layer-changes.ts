import { fnv1a32 } from "../../values/fnv1a32";
import { normalizeArtboard } from "../artboard";
import { withRuns, withText } from "../span-editing";
import { textRuns } from "../spans";
import type { DesignNode, DesignNodeInput } from "../types";
import { omitUndefined } from "../values";

/**
 * The members that are merged one by one: the other program's value replaces the current one if that program changed
 * it. Styles, texts, props and overrides are merged in more detail.
 */
const FIELDS = [
  ...(["name", "tag", "src", "alt", "viewBox", "paths", "mask", "href", "link", "hidden", "locked"] as const),
  ...(["component", "instanceOf", "variant", "properties", "mode", "bind", "shader"] as const),
];

/** A change that another program made to a board: the board's states before and after it. */
export interface BoardEdit {
  readonly before: DesignNode;
  readonly after: DesignNode;
}

/** Applies another program's change to a later state of the board. Returns the board itself if that changes nothing. */
export function reapplyBoardEdit(board: DesignNode, { before, after }: BoardEdit): DesignNode {
  const edited = applyLayerChanges(board, before, after);
  return edited === board ? board : normalizeArtboard(edited);
}

/**
 * Returns `current` with the changes that another program made to the board's page between the states `before` and
 * `after`. Everything that the page does not contain stays as it is: hidden layers, names, locks, bindings and
 * component fields. Changes that the user made to `current` in the meantime are kept too. A layer that either side
 * deleted stays deleted. The caller must normalise the result, unless it is `current` itself, which means that nothing
 * changed.
 */
export function applyLayerChanges(
  current: DesignNode,
  before: DesignNodeInput,
  after: DesignNodeInput,
): DesignNodeInput {
  if (isSameJson(before, after)) return current;
  const ours = indexLayers(current);
  const old = indexLayers(before);
  // The page contains no hidden layers, so a new element with the id of one is a different layer.
  const theirs = indexLayers(after, (id) => !old.nodes.has(id) && ours.nodes.get(id)?.hidden === true);
  const members = new Map<string, string[]>();
  for (const [id, parent] of findParents(ours, old, theirs)) {
    const ids = members.get(parent);
    if (ids) ids.push(id);
    else members.set(parent, [id]);
  }

  function childIds(parent: string): string[] {
    const ids = new Set(members.get(parent));
    const childIdsIn = ({ children }: Layers) => children.get(parent) ?? [];
    const known = new Set(childIdsIn(old));
    const edited = new Set(childIdsIn(theirs));
    const isReordered = !isSameJson(
      [...known].filter((id) => edited.has(id)),
      [...edited].filter((id) => known.has(id)),
    );
    const mine = childIdsIn(ours).filter((id) => ids.has(id));
    const others = childIdsIn(theirs).filter((id) => ids.has(id));
    return [...new Set([...(isReordered ? insertMissingIds(others, mine) : insertMissingIds(mine, others)), ...ids])];
  }

  function buildLayer(id: string): DesignNodeInput {
    const [layer, from, to] = [ours, old, theirs].map(({ nodes }) => nodes.get(id));
    const merged = layer && from && to ? mergeLayer(layer as DesignNode, from, to) : (layer ?? { ...to, id });
    const { children, ...fields } = merged;
    if (merged.type === "text" || !(children || members.has(id))) return fields;
    return { ...fields, children: childIds(id).map(buildLayer) };
  }

  return { ...buildLayer(ROOT), id: current.id };
}

/** The key of the root layer. It replaces the root's own id, which may differ between the states. */
const ROOT = "";

interface Layers {
  readonly nodes: ReadonlyMap<string, DesignNodeInput>;
  readonly parents: ReadonlyMap<string, string>;
  readonly children: ReadonlyMap<string, readonly string[]>;
}

/**
 * Indexes a tree by id. An element without an id gets one derived from its content, so that it is recognised if the
 * page changes again before the ids have been written into it.
 */
function indexLayers(root: DesignNodeInput, isTaken = (_id: string) => false): Layers {
  const nodes = new Map([[ROOT, root]]);
  const parents = new Map<string, string>();
  const children = new Map<string, string[]>();
  const named = new Map<string, DesignNodeInput>();
  const collectNamed = (node: DesignNodeInput) => {
    if (node.id && !named.has(node.id) && !isTaken(node.id)) named.set(node.id, node);
    node.children?.forEach(collectNamed);
  };
  root.children?.forEach(collectNamed);

  /**
   * The last number that was appended to each derived id. Searching for a free number from 1 each time would take hours
   * for a hostile page.
   */
  const copies = new Map<string, number>();
  function idOrDerivedId(node: DesignNodeInput): string {
    if (node.id && named.get(node.id) === node) return node.id;
    const derived = `${node.type ?? "layer"}-${fnv1a32(JSON.stringify(node)).toString(36)}`;
    for (let copy = (copies.get(derived) ?? 0) + 1; ; copy++) {
      copies.set(derived, copy);
      const id = copy > 1 ? `${derived}-${copy}` : derived;
      if (!named.has(id) && !nodes.has(id) && !isTaken(id)) return id;
    }
  }

  function indexChildren(parent: string, node: DesignNodeInput): void {
    const ids = (node.children ?? []).map((child) => {
      const id = idOrDerivedId(child);
      nodes.set(id, child);
      parents.set(id, parent);
      indexChildren(id, child);
      return id;
    });
    children.set(parent, ids);
  }
  indexChildren(ROOT, root);
  return { nodes, parents, children };
}

/**
 * Finds the parent of each remaining layer: the other program's if that program moved the layer, otherwise the current
 * one.
 */
function findParents(ours: Layers, old: Layers, theirs: Layers): Map<string, string> {
  const found = new Map<string, string>();
  const searched = new Set<string>();

  function candidateParents(id: string): (string | undefined)[] {
    const [mine, known, edited] = [ours, old, theirs].map(({ parents }) => parents.get(id));
    if (known === undefined) return [mine ?? edited];
    if (mine === undefined || edited === undefined) return []; // The layer was deleted by one side.
    return edited === known ? [mine, edited, ROOT] : [edited, mine, ROOT];
  }

  /**
   * Looks for a parent that still exists and is not inside this layer. Returns false if there is none, which means that
   * the layer was deleted.
   */
  function tryFindParent(id: string): boolean {
    if (id === ROOT || found.has(id)) return true;
    if (searched.has(id)) return false;
    searched.add(id);
    const parent = candidateParents(id).find((candidate) => candidate !== undefined && tryFindParent(candidate));
    searched.delete(id);
    if (parent !== undefined) found.set(id, parent);
    return parent !== undefined;
  }

  for (const id of new Set([...ours.parents.keys(), ...theirs.parents.keys()])) tryFindParent(id);
  return found;
}

/** Adds the ids that only `others` contains. Each is inserted after the id that precedes it there. */
function insertMissingIds(ids: readonly string[], others: readonly string[]): string[] {
  const added = new Map<string, string[]>([ROOT, ...ids].map((id) => [id, []]));
  let place = ROOT;
  for (const id of others) {
    if (added.has(id)) place = id;
    else added.get(place)?.push(id);
  }
  return [...added].flatMap(([id, followers]) => (id === ROOT ? followers : [id, ...followers]));
}

function mergeLayer(layer: DesignNode, old: DesignNodeInput, next: DesignNodeInput): DesignNodeInput {
  if (next.type !== old.type) return { ...layer, ...next, name: layer.name };
  // A page does not contain the names of the layers.
  const isChanged = (name: (typeof FIELDS)[number]) =>
    !isSameJson(old[name], next[name]) && (name !== "name" || old.name !== undefined);
  const fields = Object.fromEntries(FIELDS.filter(isChanged).map((name) => [name, next[name]]));
  const merged = {
    style: mergeEntries(layer.style, old.style, next.style),
    props: mergeEntries(layer.props, old.props, next.props),
    overrides: mergeEntries(layer.overrides, old.overrides, next.overrides),
  };
  return omitUndefined({ ...mergeText({ ...layer, ...merged }, old, next), ...fields });
}

type Entries<Value> = Readonly<Record<string, Value>>;

function mergeEntries<Value>(
  current: Entries<Value> = {},
  before: Entries<Value> = {},
  after: Entries<Value> = {},
): Entries<Value> {
  if (isSameJson(before, after)) return current;
  const merged: Record<string, Value> = {};
  // Keep the order of the page, because a later shorthand overrides an earlier longhand.
  for (const [name, value] of Object.entries(after)) {
    const kept = isSameJson(before[name], value) ? current[name] : value;
    if (kept !== undefined) merged[name] = kept;
  }
  for (const [name, value] of Object.entries(current)) if (!(name in before) && !(name in after)) merged[name] = value;
  return merged;
}

function mergeText(layer: DesignNode, before: DesignNodeInput, after: DesignNodeInput): DesignNode {
  if (layer.type !== "text" || (isSameJson(before.text, after.text) && isSameJson(before.spans, after.spans)))
    return layer;
  const spanFormats = ({ spans = [] }: DesignNodeInput) => spans.map(({ text: _text, ...look }) => look);
  if (!isSameJson(spanFormats(before), spanFormats(after))) return withRuns(layer, textRuns(after));
  const [runs, old, next] = [textRuns(layer), textRuns(before), textRuns(after)];
  // If the runs have the same words as before the edit, change each run by itself, so that its words keep their format.
  if (runs.length === old.length && runs.every(({ text }, index) => hasSameWords(text, old[index]?.text))) {
    const changed = runs.map((run, index) => {
      return { ...run, text: replaceChangedWords(run.text, old[index]?.text ?? "", next[index]?.text ?? "") };
    });
    return withRuns(layer, changed);
  }
  return withText(layer, replaceChangedWords(layer.text ?? "", before.text ?? "", after.text ?? ""));
}

function hasSameWords(text: string, other = ""): boolean {
  return text.replace(/\s+/g, " ") === other.replace(/\s+/g, " ");
}

/** Replaces only the changed words, because HTML does not preserve the white space between words. */
function replaceChangedWords(current: string, before: string, after: string): string {
  const pieces = current.split(/(\s+)/);
  const [old, next] = [before.split(/(\s+)/), after.split(/(\s+)/)];
  if (pieces.length !== old.length) return after;
  const shortest = Math.min(old.length, next.length);
  let head = 0;
  while (head < shortest && old[head] === next[head]) head++;
  let tail = 0;
  while (tail < shortest - head && old.at(-1 - tail) === next.at(-1 - tail)) tail++;
  return [
    ...pieces.slice(0, head),
    ...next.slice(head, next.length - tail),
    ...pieces.slice(pieces.length - tail),
  ].join("");
}

/**
 * Compares layers or parts of them. Unlike `isDeepEqual`, it also compares the order of a style's declarations, because
 * a later shorthand overrides an earlier longhand.
 */
function isSameJson(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}
