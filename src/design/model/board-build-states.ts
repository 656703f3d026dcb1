import { allArtboards } from "@shared/design/manifest";
import { isPlaceholderBoard } from "@shared/design/starter";
import type { DesignNode } from "@shared/design/types";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { DesignSnapshot } from "./document/snapshot";

const BOARD_BUILDING_MS = 6_000;

/**
 * The state of a board during an agent's run. "next" means that it still contains only its placeholder, and "building"
 * that it changed a moment ago.
 */
export type BoardBuildState = "next" | "building" | "done";

export interface BuildProgress {
  /** The boards that the agent has changed, in page order. */
  readonly boards: readonly { readonly id: string; readonly name: string; readonly state: BoardBuildState }[];
  /** The time at which a board last changed; 0 before the first change. */
  readonly lastChange: number;
}

/**
 * Returns a function that compares the design without and with the agent's changes, and reports the state of each
 * changed board. Call it regularly too, because a board is done once it has not changed for a while.
 */
export function trackBoardBuilds(): (before: DesignSnapshot, latest: DesignSnapshot, now: number) => BuildProgress {
  const changes = new Map<string, { readonly key: string; readonly at: number }>();
  let lastChange = 0;

  return (before, latest, now) => {
    const boards = allArtboards(latest.manifest).flatMap(({ id, name }) => {
      const tree = latest.artboards.get(id);
      const key = treeKey(tree);
      if (!tree || key === treeKey(before.artboards.get(id))) {
        changes.delete(id);
        return [];
      }
      const known = changes.get(id);
      const at = known?.key === key ? known.at : now;
      changes.set(id, { key, at });
      lastChange = Math.max(lastChange, at);
      return [{ id, name, state: buildState(tree, now - at) }];
    });
    return { boards, lastChange };
  };
}

const jsonOf = memoizeByIdentity((tree: DesignNode) => JSON.stringify(tree));

function treeKey(tree: DesignNode | null | undefined): string {
  return tree ? jsonOf(tree) : "";
}

function buildState(tree: DesignNode, msSinceChange: number): BoardBuildState {
  if (isPlaceholderBoard(tree)) return "next";
  return msSinceChange < BOARD_BUILDING_MS ? "building" : "done";
}
