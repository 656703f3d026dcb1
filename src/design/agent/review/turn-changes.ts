import type { DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { countOf } from "@/lib/text/count-of";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { hasSameFields } from "../../model/equal-layers";
import { descendantsOf } from "../../model/layer-tree";
import { boardNameIn, isSameTree } from "./boards";
import type { TurnSnapshots } from "./undo-turn";

/** An entry in the card that lists the changes of a turn. */
export interface TurnChange {
  /** The id of the changed board; empty for a change of the whole design. */
  readonly id: string;
  readonly name: string;
  readonly kind: "new" | "changed" | "removed";
  /** The number of layers that the change covers. */
  readonly layers?: number;
  readonly detail?: string;
}

export function turnChanges({ before, after }: TurnSnapshots): readonly TurnChange[] {
  const ids = new Set([...before.artboards.keys(), ...after.artboards.keys()]);
  const boards = [...ids].flatMap((id) => boardChange(id, { before, after }) ?? []);
  const changes: readonly TurnChange[] =
    before.tokens === after.tokens ? boards : [...boards, { id: "", name: "Theme tokens", kind: "changed" }];
  if (changes.length > 0) return changes;
  if (isDeepEqual(before.manifest, after.manifest)) return [];
  const isLayout = !isDeepEqual(layoutOf(before), layoutOf(after));
  return [{ id: "", name: isLayout ? "Artboard layout" : "Page and artboard settings", kind: "changed" }];
}

function boardChange(id: string, { before, after }: TurnSnapshots): TurnChange | null {
  const [old, tree] = [before.artboards.get(id), after.artboards.get(id)];
  const name = boardNameIn([after, before], id);
  if (isSameTree(old, tree)) return null;
  if (tree === undefined) return { id, name, kind: "removed", detail: "removed" };
  if (old === undefined) {
    const layers = tree ? descendantsOf(tree).length : 0;
    return { id, name, kind: "new", layers, detail: `new artboard, ${countOf(layers, "layer")}` };
  }
  const changes = boardLayerChanges(old, tree);
  const [first] = changes;
  if (first && changes.length === 1) {
    return { id, name: `${name} › ${first.layer.name}`, kind: "changed", layers: 1, detail: first.words };
  }
  const detail = changes.length > 0 ? `${changes.length} layers changed` : "edited";
  return { id, name, kind: "changed", layers: changes.length, detail };
}

/** Returns the changed layers below the root, each with a short description of its change. */
function boardLayerChanges(before: DesignNode | null, after: DesignNode | null) {
  const old = layersById(before);
  const now = layersById(after);
  const changed = [...now.values()].filter((layer) => {
    const known = old.get(layer.id);
    return known !== layer && !(known && hasSameFields(known, layer) && isDeepEqual(childIds(known), childIds(layer)));
  });
  const removed = [...old.values()].filter(({ id }) => !now.has(id));
  return [
    ...changed.map((layer) => ({ layer, words: describeNodeChange(old.get(layer.id), layer) })),
    ...removed.map((layer) => ({ layer, words: "removed" })),
  ];
}

function describeNodeChange(before: DesignNode | undefined, after: DesignNode): string {
  if (!before) return "new layer";
  if ((before.text ?? "") !== (after.text ?? "")) return "text";
  if ((before.src ?? "") !== (after.src ?? "")) return "image";
  const properties = new Set([...Object.keys(before.style), ...Object.keys(after.style)]);
  const changed = [...properties].filter((property) => before.style[property] !== after.style[property]);
  const [property] = changed;
  if (property !== undefined && changed.length === 1) {
    const value = after.style[property];
    return value ? `${property}: ${value}` : `no ${property}`;
  }
  if (changed.length > 1) return `${changed.length} styles`;
  return before.name === after.name ? "moved" : "renamed";
}

function layersById(tree: DesignNode | null): ReadonlyMap<string, DesignNode> {
  return new Map(tree ? descendantsOf(tree).map((layer) => [layer.id, layer]) : []);
}

function childIds({ children }: DesignNode): readonly string[] {
  return children?.map(({ id }) => id) ?? [];
}

function layoutOf({ manifest }: DesignSnapshot) {
  return manifest.pages.map(({ artboards }) =>
    artboards.map(({ id, x, y, width, height, name }) => [id, x, y, width, height, name]),
  );
}
