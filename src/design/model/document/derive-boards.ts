import { captureInstanceEdits } from "../components/capture-edits";
import { followReplacedMains } from "../components/move-main";
import { refreshInstances } from "../components/refresh-instances";
import { completeRenames } from "../components/rename-props";
import { keepEqualLayers } from "../equal-layers";
import { applyBoundVariables, dropEditedBindings } from "../tokens/bindings";
import { type BoardTrees, type DesignSnapshot, isSameDesign, mapTrees } from "./snapshot";

/** The reason for the new snapshot. Undo and redo publish stored snapshots, for which nothing has to be derived. */
export type DeriveCause = "commit" | "restore" | "reload";

/**
 * Updates the boards that depend on other boards or on tokens. A step must keep the object of every tree that it does
 * not change, and return `next.artboards` if it changes none.
 */
type DeriveStep = (previous: DesignSnapshot, next: DesignSnapshot, cause: DeriveCause) => BoardTrees;

/** The steps in order. Each one receives the result of the one before it. */
const DERIVE_STEPS: readonly DeriveStep[] = [
  (previous, next, cause) =>
    cause === "reload" ? completeRenames(previous.artboards, followReplacedMains(next.artboards)) : next.artboards,
  (previous, next, cause) => (cause === "restore" ? next.artboards : dropEditedBindings(previous.artboards, next)),
  (previous, next, cause) => captureInstanceEdits(previous.artboards, next.artboards, cause === "reload"),
  (previous, next, cause) => refreshInstances(next.artboards, previous.artboards, cause === "reload"),
  (previous, next, cause) => applyBoundVariables(next, cause === "reload" ? undefined : previous),
];

/**
 * Returns the snapshot with all derived changes. If they undo the whole change, such as a rotation of a layer inside an
 * instance, `previous` is returned.
 */
export function deriveBoards(previous: DesignSnapshot, next: DesignSnapshot, cause: DeriveCause): DesignSnapshot {
  let snapshot = next;
  for (const step of DERIVE_STEPS) {
    const artboards = step(previous, snapshot, cause);
    if (artboards !== snapshot.artboards) snapshot = { ...snapshot, artboards };
  }
  if (snapshot === next) return next;

  // Steps can undo each other's changes: a refresh copies the main component's text, and the binding then sets the text
  // for the board's mode again.
  const artboards = mapTrees(snapshot.artboards, (tree, id) => {
    const given = next.artboards.get(id);
    return tree === given ? tree : keepEqualLayers(previous.artboards.get(id), keepEqualLayers(given, tree));
  });
  const derived = { ...next, artboards };
  return [next, previous].find((known) => known.errors === next.errors && isSameDesign(known, derived)) ?? derived;
}
