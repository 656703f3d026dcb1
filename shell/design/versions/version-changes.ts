import type { DesignVersion } from "@shared/bridge/design";
import { MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { parseManifest } from "@shared/design/manifest";
import type { DesignPage } from "@shared/design/types";
import { boardFile, type VersionFiles } from "./version-files";

type VersionChanges = DesignVersion["changes"];

interface ListedBoard {
  readonly name: string;
  /** The board's page, position and size, as one comparable string. */
  readonly place: string;
}

const FIRST_VERSION: VersionChanges = {
  first: true,
  added: [],
  edited: [],
  removed: [],
  tokens: false,
  pages: false,
};

/** Describes the changes between two versions. Returns `FIRST_VERSION` if there is no earlier one. */
export function diffVersions(before: VersionFiles | undefined, now: VersionFiles): VersionChanges {
  if (!before) return FIRST_VERSION;
  const [boardsBefore, boardsNow] = [before, now].map((files) => listedBoards(pagesOf(files)));
  const added: string[] = [];
  const edited: string[] = [];
  for (const [id, board] of boardsNow ?? []) {
    const earlier = boardsBefore?.get(id);
    const isSame = earlier?.name === board.name && earlier.place === board.place;
    if (!earlier) added.push(board.name);
    else if (!isSame || before.get(boardFile(id)) !== now.get(boardFile(id))) edited.push(board.name);
  }
  return {
    first: false,
    added,
    edited,
    removed: [...(boardsBefore ?? [])].flatMap(([id, { name }]) => (boardsNow?.has(id) ? [] : [name])),
    tokens: (before.get(TOKENS_FILE) ?? "") !== (now.get(TOKENS_FILE) ?? ""),
    pages: pagesText(before) !== pagesText(now),
  };
}

export function countBoards(files: VersionFiles): number {
  return listedBoards(pagesOf(files)).size;
}

/** Returns no pages if the manifest is broken. */
function pagesOf(files: VersionFiles): readonly DesignPage[] {
  try {
    return parseManifest(files.get(MANIFEST_FILE) ?? "").pages;
  } catch {
    return [];
  }
}

function listedBoards(pages: readonly DesignPage[]): Map<string, ListedBoard> {
  const entries = pages.flatMap((page) =>
    page.artboards.map(({ id, name, x, y, width, height }) => {
      return [id, { name, place: [page.id, x, y, width, height].join() }] as const;
    }),
  );
  return new Map(entries);
}

function pagesText(files: VersionFiles): string {
  return JSON.stringify(pagesOf(files).map(({ id, name, background }) => [id, name, background]));
}
