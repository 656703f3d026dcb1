import type { DesignManifest, DesignNode } from "@shared/design/types";

/**
 * The tree of each board, by id. It is null if the board's file is missing or broken; such a board is never written.
 */
export type BoardTrees = ReadonlyMap<string, DesignNode | null>;

/**
 * The state of the open design. Saving, rendering and caches compare by identity. An edit must therefore keep the
 * object of every part that it does not change, and return the same snapshot if it changes nothing.
 */
export interface DesignSnapshot {
  readonly manifest: DesignManifest;
  readonly artboards: BoardTrees;
  /** The error for each board without a tree, by board id. */
  readonly errors: ReadonlyMap<string, string>;
  /** The text of tokens.css. */
  readonly tokens: string;
}

export interface DirtyParts {
  /** The ids of changed and removed boards. */
  readonly boards: readonly string[];
  readonly manifest: boolean;
  readonly tokens: boolean;
}

/**
 * Returns the parts that differ between two snapshots. Removed boards without a tree are not included: their files are
 * kept, because undo could not write them again.
 */
export function dirtyParts(previous: DesignSnapshot, next: DesignSnapshot): DirtyParts {
  const boards: string[] = [];
  if (previous.artboards !== next.artboards) {
    for (const [id, tree] of next.artboards) if (tree && tree !== previous.artboards.get(id)) boards.push(id);
    for (const [id, tree] of previous.artboards) if (tree && !next.artboards.has(id)) boards.push(id);
  }
  return { boards, manifest: previous.manifest !== next.manifest, tokens: previous.tokens !== next.tokens };
}

/** Whether two snapshots have the same content. The errors of broken boards are ignored. */
export function isSameDesign(one: DesignSnapshot, other: DesignSnapshot): boolean {
  return (
    one.manifest === other.manifest &&
    one.tokens === other.tokens &&
    one.artboards.size === other.artboards.size &&
    [...one.artboards].every(([id, tree]) => other.artboards.get(id) === tree)
  );
}

/**
 * Returns `target` for an undo or redo step, but keeps boards that were broken in it and have been repaired since. The
 * content of a broken file is not stored, so it could not be written again.
 */
export function keepRepairedBoards(current: DesignSnapshot, target: DesignSnapshot): DesignSnapshot {
  const repaired = [...target.artboards].flatMap(([id, tree]): [string, DesignNode][] => {
    const known = tree === null && current.artboards.get(id);
    return known ? [[id, known]] : [];
  });
  if (repaired.length === 0) return target;
  const ids = new Set(repaired.map(([id]) => id));
  return {
    ...target,
    artboards: new Map([...target.artboards, ...repaired]),
    errors: new Map([...target.errors].filter(([id]) => !ids.has(id))),
  };
}

export function withTree(snapshot: DesignSnapshot, boardId: string, tree: DesignNode): DesignSnapshot {
  if (snapshot.artboards.get(boardId) === tree) return snapshot;
  return { ...snapshot, artboards: new Map(snapshot.artboards).set(boardId, tree) };
}

export function withManifest(snapshot: DesignSnapshot, manifest: DesignManifest): DesignSnapshot {
  return manifest === snapshot.manifest ? snapshot : { ...snapshot, manifest };
}

export function withTokens(snapshot: DesignSnapshot, tokens: string): DesignSnapshot {
  return tokens === snapshot.tokens ? snapshot : { ...snapshot, tokens };
}

/** Applies a function to the tree of each board. Returns the same map if no tree changes. */
export function mapTrees(artboards: BoardTrees, map: (tree: DesignNode, boardId: string) => DesignNode): BoardTrees {
  let mapped: Map<string, DesignNode | null> | undefined;
  for (const [id, tree] of artboards) {
    const next = tree && map(tree, id);
    if (next !== tree) mapped = (mapped ?? new Map(artboards)).set(id, next);
  }
  return mapped ?? artboards;
}
