import { newDesignId } from "@shared/design/ids";
import { MAX_PAGES } from "@shared/design/limits";
import type { DesignPage } from "@shared/design/types";
import { normalizeName } from "@shared/design/values";
import { MOD_LABEL } from "../chrome/keyboard";
import { moveArtboardsToPage } from "../model/arrange-boards";
import { movePage, updatePage } from "../model/pages";
import { currentPage, type DesignSession } from "../model/session";
import { showPage } from "./boards";
import { commitManifest } from "./commit";
import { select, showHint } from "./editor";

export function pagesOf({ document }: DesignSession): readonly DesignPage[] {
  return document.get().snapshot?.manifest.pages ?? [];
}

export function addPage(session: DesignSession): void {
  const pages = pagesOf(session);
  if (pages.length >= MAX_PAGES) {
    showHint(session, `A design holds up to ${MAX_PAGES} pages`);
    return;
  }
  const id = newDesignId("page", new Set(pages.map((page) => page.id)));
  const page = { id, name: `Page ${pages.length + 1}`, artboards: [] };
  commitManifest(session, (manifest) => ({ ...manifest, pages: [...manifest.pages, page] }));
  showPage(session, id);
}

/** A blank name is ignored. */
export function renamePage(session: DesignSession, pageId: string, text: string): void {
  const name = normalizeName(text, "");
  if (!name) return;
  commitManifest(session, (manifest) =>
    updatePage(manifest, pageId, (page) => (page.name === name ? page : { ...page, name })),
  );
}

export function reorderPage(session: DesignSession, pageId: string, index: number): void {
  // Store the current page first. Until the user chooses a page, the first one is current, and reordering must not
  // change that.
  session.editor.set({ pageId: currentPage(session)?.id ?? null });
  commitManifest(session, (manifest) => movePage(manifest, pageId, index));
}

/** Deletes the page with its boards, unless it is the only one. */
export function deletePageWithUndo(session: DesignSession, pageId: string): void {
  const pages = pagesOf(session);
  const index = pages.findIndex(({ id }) => id === pageId);
  const page = pages[index];
  const neighbour = pages[index + 1] ?? pages[index - 1];
  if (!page || !neighbour) return;

  const wasCurrent = page === currentPage(session);
  const boardIds = new Set(page.artboards.map(({ id }) => id));
  session.document.commit((snapshot) => ({
    ...snapshot,
    manifest: { ...snapshot.manifest, pages: pages.toSpliced(index, 1) },
    artboards: new Map([...snapshot.artboards].filter(([id]) => !boardIds.has(id))),
  }));
  if (wasCurrent) showPage(session, neighbour.id);
  select(session, null);
  showHint(session, `Deleted ${page.name} · ${MOD_LABEL}Z brings it back`);
}

export function moveBoardsToPage(session: DesignSession, boardIds: readonly string[], pageId: string): void {
  const page = pagesOf(session).find(({ id }) => id === pageId);
  if (!page || boardIds.length === 0) return;
  commitManifest(session, (manifest) => moveArtboardsToPage(manifest, boardIds, pageId));
  select(session, null);
  const count = boardIds.length;
  showHint(session, count === 1 ? `Moved to ${page.name}` : `Moved ${count} artboards to ${page.name}`);
}
