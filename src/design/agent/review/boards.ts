import type { DesignArtboard, DesignManifest, DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { DesignSnapshot } from "../../model/document/snapshot";
import { keepEqualLayers } from "../../model/equal-layers";

export interface BoardPlacement {
  readonly pageId: string;
  readonly entry: DesignArtboard;
}

/** Returns the page and position of each board by id, in page order. */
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

/** Returns the board's name from the first snapshot that lists it, or else its id. */
export function boardNameIn(snapshots: readonly DesignSnapshot[], boardId: string): string {
  for (const snapshot of snapshots) {
    const entry = boardEntryIn(snapshot, boardId);
    if (entry) return entry.name;
  }
  return boardId;
}

/** Returns the ids of all boards that are listed or have a tree in one of the snapshots. */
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
