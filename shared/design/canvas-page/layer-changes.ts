import { normalizeArtboard } from "../artboard";
import { withRuns, withText } from "../span-editing";
import { textRuns } from "../spans";
import type { DesignNode, DesignNodeInput, DesignStyle } from "../types";
import { omitUndefined } from "../values";

/** The members that one element holds. Text and spans belong together. */
const FIELDS = ["tag", "src", "alt", "viewBox", "paths", "mask", "href", "link", "mode", "shader"] as const;

/** Two states of a board, between which another program changed it. */
export interface BoardEdit {
  readonly before: DesignNode;
  readonly after: DesignNode;
}

/** Repeats another program's change on a later state of the board. Returns the board itself if that changes nothing. */
export function repeatBoardEdit(board: DesignNode, { before, after }: BoardEdit): DesignNode {
  const edited = applyLayerChanges(board, before, after);
  return edited === board ? board : normalizeArtboard(edited);
}

/**
 * Applies to a board what another program changed between two states of it. Everything else stays as it is: layers that
 * the states lack because they are hidden, names, locks, bindings, component fields, and changes made meanwhile. The
 * result must be normalised, unless it is `current` itself, which means that nothing changed.
 */
export function applyLayerChanges(
  current: DesignNode,
  before: DesignNodeInput,
  after: DesignNodeInput,
): DesignNodeInput {
  const currentById = layersById(current);
  const beforeById = layersById(before);
  const claimed = new Set<string>();

  function merge(layer: DesignNode, from: DesignNodeInput, to: DesignNodeInput): DesignNodeInput {
    if (isEqual(from, to)) {
      for (const id of layersById(to).keys()) claimed.add(id);
      return layer;
    }
    // An element whose lines are elements reads as a frame, although the layer is one text.
    const [old, next] = layer.type === "text" ? [joinLines(from), joinLines(to)] : [from, to];
    if (next.type !== old.type) return { ...layer, ...next, name: layer.name, children: next.children };
    const fields = Object.fromEntries(
      FIELDS.flatMap((name) => (isEqual(old[name], next[name]) ? [] : [[name, next[name]] as const])),
    );
    const style = changedStyle(layer.style, old.style ?? {}, next.style ?? {});
    const merged = mergeText({ ...layer, ...omitUndefined({ style }) }, old, next);
    return omitUndefined({
      ...merged,
      ...fields,
      children: layer.children && mergeChildren(layer.children, old.children ?? [], next.children ?? []),
    });
  }

  function mergeChildren(
    layers: readonly DesignNode[],
    from: readonly DesignNodeInput[],
    to: readonly DesignNodeInput[],
  ): DesignNodeInput[] {
    const children = to.map((next): DesignNodeInput => {
      const id = next.id ?? "";
      const [layer, old] = [currentById.get(id), beforeById.get(id)];
      if (claimed.has(id)) return { ...next, id: undefined };
      if (id) claimed.add(id);
      if (layer && old) return merge(layer, old, next);
      // A new element may hold layers that were there before.
      return next.children ? { ...next, children: mergeChildren([], [], next.children) } : next;
    });
    // What the page never showed, and what was added meanwhile, stays behind the layer that it followed.
    const shown = new Set(from.map(({ id }) => id));
    for (const [index, layer] of layers.entries()) {
      if (shown.has(layer.id) || beforeById.has(layer.id) || claimed.has(layer.id)) continue;
      claimed.add(layer.id);
      const earlier = new Set(layers.slice(0, index).map(({ id }) => id));
      children.splice(children.findLastIndex(({ id }) => id !== undefined && earlier.has(id)) + 1, 0, layer);
    }
    return children;
  }

  return merge(current, before, after);
}

function layersById(root: DesignNodeInput): Map<string, DesignNode> {
  const layers = new Map<string, DesignNode>();
  const visit = (node: DesignNodeInput) => {
    if (node.id) layers.set(node.id, node as DesignNode);
    node.children?.forEach(visit);
  };
  visit(root);
  return layers;
}

function changedStyle(current: DesignStyle, before: DesignStyle, after: DesignStyle): DesignStyle {
  if (isEqual(before, after)) return current;
  const style: Record<string, string> = {};
  // The order of the page matters, because a later shorthand overrides an earlier longhand.
  for (const [name, value] of Object.entries(after)) {
    const kept = before[name] === value ? current[name] : value;
    if (kept !== undefined) style[name] = kept;
  }
  for (const [name, value] of Object.entries(current)) if (!(name in before) && !(name in after)) style[name] = value;
  return style;
}

function mergeText(layer: DesignNode, before: DesignNodeInput, after: DesignNodeInput): DesignNode {
  if (layer.type !== "text" || (isEqual(before.text, after.text) && isEqual(before.spans, after.spans))) return layer;
  const looks = ({ spans = [] }: DesignNodeInput) => spans.map(({ text: _text, ...look }) => look);
  if (!isEqual(looks(before), looks(after))) return withRuns(layer, textRuns(after));
  return withText(layer, mergeWords(layer.text ?? "", before.text ?? "", after.text ?? ""));
}

/** Replaces only the changed words, because HTML does not keep the white space between the others. */
function mergeWords(current: string, before: string, after: string): string {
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

function joinLines(node: DesignNodeInput): DesignNodeInput {
  const { children, ...element } = node;
  if (node.type !== "frame" || !children?.every(({ type, id }) => type === "text" && !id)) return node;
  const runs = children.flatMap((line, index) => [...(index > 0 ? [{ text: "\n" }] : []), ...textRuns(line)]);
  const { text, spans } = withRuns({ id: "", type: "text", name: "", style: {} }, runs);
  return omitUndefined({ ...element, type: "text", text, spans });
}

function isEqual(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}
