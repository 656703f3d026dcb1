import { newDesignId } from "@shared/design/ids";
import { MAX_ARTBOARDS } from "@shared/design/limits";
import { allArtboards, DEFAULT_BOARD_SIZE, nextArtboardPosition } from "@shared/design/manifest";
import { blankArtboard } from "@shared/design/starter";
import type { DesignManifest, DesignNode } from "@shared/design/types";
import { normalizeName } from "@shared/design/values";
import { tidyArtboards } from "../model/arrange-boards";
import { mainsByRef } from "../model/components/component-graph";
import { withInstancesOfMains } from "../model/components/resolve-instance";
import { withManifest, withTree } from "../model/document/snapshot";
import type { BoardCopy } from "../model/editor-store";
import { type Box, boundsOfBoxes, centerOf, roundBox } from "../model/geometry";
import { mapChildren } from "../model/layer-tree";
import { fitBoardLimits, pageOfBoard, patchBoard, updatePage, withoutBoards } from "../model/pages";
import { relinkLayers } from "../model/prototype/links";
import { boardsSelection } from "../model/selection";
import { boardEntry, currentPage, type DesignSession, selectedBoard } from "../model/session";
import { commitManifest, patchBoardEntry } from "./commit";
import { select, showHint } from "./editor";
import { fitBoxes, fitPage, panTo } from "./viewport";

const TOO_MANY_BOARDS = `A design holds up to ${MAX_ARTBOARDS} artboards`;

/** Returns ids for new boards. Throws if the design would exceed its maximum number of boards. */
export function newBoardIds(manifest: DesignManifest, count: number): readonly string[] {
  const taken = new Set(allArtboards(manifest).map(({ id }) => id));
  if (taken.size + count > MAX_ARTBOARDS) throw new Error(TOO_MANY_BOARDS);
  return Array.from({ length: count }, () => {
    const id = newDesignId("board", taken);
    taken.add(id);
    return id;
  });
}

/** Adds a board: an empty one in `box`, or without `box` a starter board to the right of the others. */
export function addArtboard(session: DesignSession, box?: Box): void {
  const { snapshot } = session.document.get();
  const page = currentPage(session);
  if (!snapshot || !page) return;
  const taken = new Set(allArtboards(snapshot.manifest).map(({ id }) => id));
  if (taken.size >= MAX_ARTBOARDS) {
    showHint(session, TOO_MANY_BOARDS);
    return;
  }

  const id = newDesignId("board", taken);
  const name = `Artboard ${page.artboards.length + 1}`;
  const { width, height } = selectedBoard(session) ?? page.artboards.at(-1) ?? DEFAULT_BOARD_SIZE;
  const entry = fitBoardLimits({ id, name, ...roundBox(box ?? { ...nextArtboardPosition(page), width, height }) });
  const tree = box ? emptyArtboard(name) : blankArtboard(name);
  const manifest = updatePage(snapshot.manifest, page.id, () => ({ ...page, artboards: [...page.artboards, entry] }));
  session.document.commit(() => withManifest(withTree(snapshot, id, tree), manifest));
  select(session, { board: id, nodes: [] });
  if (!box) panTo(session, centerOf(entry));
}

function emptyArtboard(name: string): DesignNode {
  return { id: "root", type: "frame", name, style: { "background-color": "#ffffff" }, children: [] };
}

/**
 * Adds copies of boards to the right of the page's boards, and selects them. A board that was cut keeps its id and its
 * main components, because component references contain the id. Links between the copied boards lead to the copies.
 * Returns the ids of the new boards.
 */
export function insertBoards(session: DesignSession, copies: readonly BoardCopy[]): readonly string[] {
  const { snapshot } = session.document.get();
  const page = currentPage(session);
  const bounds = boundsOfBoxes(copies.map(({ entry }) => entry));
  if (!snapshot || !page || !bounds) return [];
  const taken = new Set(allArtboards(snapshot.manifest).map(({ id }) => id));
  if (taken.size + copies.length > MAX_ARTBOARDS) {
    showHint(session, TOO_MANY_BOARDS);
    return [];
  }
  const corner = nextArtboardPosition(page);
  const mains = mainsByRef(snapshot.artboards);
  const artboards = new Map(snapshot.artboards);
  const ids = new Map<string, string>();
  for (const { entry } of copies) {
    const id = taken.has(entry.id) ? newDesignId("board", taken) : entry.id;
    taken.add(id);
    ids.set(entry.id, id);
  }
  const entries = copies.map(({ entry, tree }) => {
    const id = ids.get(entry.id) ?? entry.id;
    const prepareCopy = (layer: DesignNode) => withInstancesOfMains(layer, entry.id, mains);
    artboards.set(id, relinkLayers(id === entry.id ? tree : mapChildren(tree, prepareCopy), ids));
    return fitBoardLimits({ ...entry, id, x: entry.x - bounds.x + corner.x, y: entry.y - bounds.y + corner.y });
  });
  const manifest = updatePage(snapshot.manifest, page.id, () => ({
    ...page,
    artboards: [...page.artboards, ...entries],
  }));
  session.document.commit(() => withManifest({ ...snapshot, artboards }, manifest));
  select(session, boardsSelection([...ids.values()]));
  panTo(session, centerOf({ ...bounds, ...corner }));
  return [...ids.values()];
}

export function deleteBoardsLabel(count: number): string {
  return count > 1 ? `Delete ${count} artboards` : "Delete artboard";
}

export function deleteBoards({ document }: DesignSession, ids: readonly string[]): void {
  document.commit((snapshot) => ({
    ...snapshot,
    manifest: { ...snapshot.manifest, pages: snapshot.manifest.pages.map((page) => withoutBoards(page, ids)) },
    artboards: new Map([...snapshot.artboards].filter(([id]) => !ids.includes(id))),
  }));
}

/** A blank name is ignored. */
export function renameBoard(session: DesignSession, boardId: string, text: string): void {
  const name = normalizeName(text, "");
  if (name) patchBoardEntry(session, boardId, { name });
}

export function tidyPage(session: DesignSession): void {
  const boards = currentPage(session)?.artboards ?? [];
  if (boards.length < 2) return;
  const positions = [...tidyArtboards(boards)];
  commitManifest(
    session,
    (manifest) => positions.reduce((tidied, [id, position]) => patchBoard(tidied, id, position), manifest),
    "tidy",
  );
  fitPage(session);
}

export function showPage({ editor }: DesignSession, pageId: string): void {
  editor.set({ pageId, selection: null });
}

/** Selects a board of any page and fits the view to it. */
export function showBoard(session: DesignSession, boardId: string): void {
  const { snapshot } = session.document.get();
  const page = snapshot && pageOfBoard(snapshot.manifest, boardId);
  if (!page) return;
  showPage(session, page.id);
  select(session, { board: boardId, nodes: [] });
  const board = boardEntry(session, boardId);
  if (board) fitBoxes(session, [board]);
}

/** Sets the canvas colour of the current page. Without a colour, the canvas follows the theme. */
export function setPageBackground(session: DesignSession, color: string | null | undefined): void {
  const page = currentPage(session);
  if (!page || (color || undefined) === page.background) return;
  const { background: _replaced, ...rest } = page;
  commitManifest(
    session,
    (manifest) => updatePage(manifest, page.id, () => (color ? { ...rest, background: color } : rest)),
    `pagebg:${page.id}`,
  );
}
