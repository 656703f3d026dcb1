import type { DesignManifest, DesignNode } from "@shared/design/types";

/** Each board's tree by id; null for a board whose file is missing or broken. Such a board is never written. */
export type BoardTrees = ReadonlyMap<string, DesignNode | null>;

/**
 * The open design. Saving, rendering and caches compare by identity, so an edit must keep the object of every part that
 * it leaves alone, and return the same snapshot if it changes nothing.
 */
export interface DesignSnapshot {
  readonly manifest: DesignManifest;
  readonly artboards: BoardTrees;
  /** Why a board has no tree, by board id. */
  readonly errors: ReadonlyMap<string, string>;
  /** The text of tokens.css. */
  readonly tokens: string;
}

export interface DirtyParts {
  /** Changed and removed boards. */
  readonly boards: readonly string[];
  readonly manifest: boolean;
  readonly tokens: boolean;
}

/** A removed board that had no tree is not listed: its file stays, because undo could not write it back. */
export function dirtyParts(previous: DesignSnapshot, next: DesignSnapshot): DirtyParts {
  const boards: string[] = [];
  if (previous.artboards !== next.artboards) {
    for (const [id, tree] of next.artboards) if (tree && tree !== previous.artboards.get(id)) boards.push(id);
    for (const [id, tree] of previous.artboards) if (tree && !next.artboards.has(id)) boards.push(id);
  }
  return { boards, manifest: previous.manifest !== next.manifest, tokens: previous.tokens !== next.tokens };
}

export function isSameDesign(one: DesignSnapshot, other: DesignSnapshot): boolean {
  return (
    one.manifest === other.manifest &&
    one.tokens === other.tokens &&
    one.artboards.size === other.artboards.size &&
    [...one.artboards].every(([id, tree]) => other.artboards.get(id) === tree)
  );
}

/**
 * For a step back to `target`: a board that was broken then and has been repaired since stays repaired. The text of a
 * broken file is not kept, so nobody could write it back.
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

/** Maps the boards that have a tree. Returns the same map if none changes. */
export function mapTrees(artboards: BoardTrees, map: (tree: DesignNode, boardId: string) => DesignNode): BoardTrees {
  let mapped: Map<string, DesignNode | null> | undefined;
  for (const [id, tree] of artboards) {
    const next = tree && map(tree, id);
    if (next !== tree) mapped = (mapped ?? new Map(artboards)).set(id, next);
  }
  return mapped ?? artboards;
}
