import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import { isDeepEqual } from "@/lib/records/structural-sharing";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { keepEqualLayers } from "../../model/equal-layers";

export interface BoardPlacement {
  readonly pageId: string;
  readonly entry: DesignArtboard;
}

/** Where each board is, by id, in the order of the pages. */
export const placementsOf = memoizeByIdentity(
  ({ pages }: DesignManifest): ReadonlyMap<string, BoardPlacement> =>
    new Map(
      pages.flatMap(({ id: pageId, artboards }) =>
        artboards.map((entry): [string, BoardPlacement] => [entry.id, { pageId, entry }]),
      ),
    ),
);

export function boardEntryIn({ manifest }: DesignSnapshot, boardId: string): DesignArtboard | undefined {
  return placementsOf(manifest).get(boardId)?.entry;
}

/** The board's name in the first snapshot that places it, or else its id. */
export function boardNameIn(snapshots: readonly DesignSnapshot[], boardId: string): string {
  for (const snapshot of snapshots) {
    const entry = boardEntryIn(snapshot, boardId);
    if (entry) return entry.name;
  }
  return boardId;
}

/** The ids of all boards that one of the snapshots places or has a tree for, in the order of the snapshots. */
export function boardIdsIn(snapshots: readonly DesignSnapshot[]): string[] {
  const placed = snapshots.flatMap(({ manifest }) => [...placementsOf(manifest).keys()]);
  return [...new Set([...placed, ...snapshots.flatMap(({ artboards }) => [...artboards.keys()])])];
}

export function isSamePlacement(one: BoardPlacement | undefined, other: BoardPlacement | undefined): boolean {
  return isDeepEqual(one, other);
}

export function isSameTree(one: DesignNode | null | undefined, other: DesignNode | null | undefined): boolean {
  if (one === other) return true;
  return Boolean(one && other && keepEqualLayers(one, other) === one);
}
