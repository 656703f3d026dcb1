import { nextArtboardPosition } from "@shared/design/manifest";
import { normalizeName } from "@shared/design/values";
import type { SnapshotDevice, WebsiteImport } from "@shared/design/website-import";
import { showNotice } from "@/lib/notices/notices";
import { withManifest, withTree } from "../model/document/snapshot";
import { fitBoardLimits, updatePage } from "../model/pages";
import { currentPage, type DesignSession } from "../model/session";
import { newBoardIds } from "./boards";
import { select } from "./editor";
import { missingPicturesText } from "./missing-pictures";
import { fitBoxes } from "./viewport";

/**
 * Adds a web page to the current page of the design as a new board, unless the user cancels. Rejects if the import
 * fails.
 */
export async function importWebsite(session: DesignSession, url: string, device: SnapshotDevice): Promise<void> {
  const { bridge, document, editor, folder } = session;
  if (!bridge.importWebsite) throw new Error("Update Orvane Zoravar to import websites");
  const pageId = currentPage(session)?.id;
  if (pageId === undefined) throw new Error("Open a design first");
  const imported = await bridge.importWebsite({ url, device, folder });
  if (!imported) return;

  const snapshot = document.get().snapshot;
  const page = snapshot?.manifest.pages.find(({ id }) => id === pageId);
  if (!snapshot || !page) throw new Error("That page of the design is gone");
  const { tree, width, height, title } = imported;
  const [id = ""] = newBoardIds(snapshot.manifest, 1);
  const name = normalizeName(title.slice(0, 60), "Website") + (device === "phone" ? " · Phone" : "");
  const board = fitBoardLimits({ id, name, ...nextArtboardPosition(page), width, height });
  const manifest = updatePage(snapshot.manifest, pageId, () => ({ ...page, artboards: [...page.artboards, board] }));
  document.commit(() => withManifest(withTree(snapshot, id, { ...tree, name }), manifest));

  editor.set({ pageId });
  select(session, { board: id, nodes: [] });
  fitBoxes(session, [board]);
  showNotice({ text: describeImport(imported) });
}

function describeImport({ title, nodes, height, truncated, cut, missing }: WebsiteImport): string {
  const page = cut ? `the top ${height}px of the page` : title;
  return `Imported ${truncated ? `the first ${nodes} layers` : page}${missingPicturesText(missing)}`;
}
