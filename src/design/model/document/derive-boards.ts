import { isShallowEqual } from "@/lib/records/structural-sharing";
import { captureInstanceEdits } from "../components/capture-edits";
import { refreshInstances } from "../components/refresh-instances";
import { keepEqualLayers } from "../equal-layers";
import { applyBoundVariables, dropEditedBindings } from "../tokens/bindings";
import { type BoardTrees, type DesignSnapshot, mapTrees } from "./snapshot";

/** What brought the new snapshot about. Undo and redo publish stored snapshots and derive nothing. */
export type DeriveCause = "commit" | "restore" | "reload";

/**
 * Updates the boards that follow from other boards or from tokens. It must keep the object of every tree that it does
 * not change, and return `next.artboards` if it changes none.
 */
type DeriveStep = (previous: DesignSnapshot, next: DesignSnapshot, cause: DeriveCause) => BoardTrees;

/** Each step sees the result of the one before it. */
const DERIVE_STEPS: readonly DeriveStep[] = [
  (previous, next, cause) =>
    cause === "restore" ? next.artboards : dropEditedBindings(previous.artboards, next.artboards),
  (previous, next) => captureInstanceEdits(previous.artboards, next.artboards),
  (previous, next, cause) => refreshInstances(next.artboards, cause === "reload" ? undefined : previous.artboards),
  (previous, next, cause) => applyBoundVariables(next, cause === "reload" ? undefined : previous),
];

/** Returns `previous` if deriving takes back all that changed, such as a rotation of a layer inside an instance. */
export function deriveBoards(previous: DesignSnapshot, next: DesignSnapshot, cause: DeriveCause): DesignSnapshot {
  let snapshot = next;
  for (const step of DERIVE_STEPS) {
    const artboards = step(previous, snapshot, cause);
    if (artboards !== snapshot.artboards) snapshot = { ...snapshot, artboards };
  }
  if (snapshot === next) return next;

  // Steps can cancel out: a refresh copies the main's text, and its binding writes the text of the board's mode again.
  const artboards = mapTrees(snapshot.artboards, (tree, id) => {
    const given = next.artboards.get(id);
    return tree === given ? tree : keepEqualLayers(previous.artboards.get(id), keepEqualLayers(given, tree));
  });
  const derived = { ...next, artboards };
  return [next, previous].find((known) => isSameDesign(known, derived)) ?? derived;
}

function isSameDesign(one: DesignSnapshot, other: DesignSnapshot): boolean {
  return (
    isShallowEqual({ ...one, artboards: null }, { ...other, artboards: null }) &&
    one.artboards.size === other.artboards.size &&
    [...one.artboards].every(([id, tree]) => other.artboards.get(id) === tree)
  );
}
