import type { BoardTrees, DesignSnapshot } from "./snapshot";

/** What brought the new snapshot about. Undo and redo publish stored snapshots and derive nothing. */
export type DeriveCause = "commit" | "restore" | "reload";

/**
 * Updates the boards that follow from other boards or from tokens. It must keep the object of every tree that it does
 * not change, and return `next.artboards` if it changes none.
 */
export type DeriveStep = (previous: DesignSnapshot, next: DesignSnapshot, cause: DeriveCause) => BoardTrees;

/** Each step sees the result of the one before it. */
const DERIVE_STEPS: readonly DeriveStep[] = [];

export function deriveBoards(previous: DesignSnapshot, next: DesignSnapshot, cause: DeriveCause): DesignSnapshot {
  let snapshot = next;
  for (const step of DERIVE_STEPS) {
    const artboards = step(previous, snapshot, cause);
    if (artboards !== snapshot.artboards) snapshot = { ...snapshot, artboards };
  }
  return snapshot;
}
