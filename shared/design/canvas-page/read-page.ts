import { normalizeArtboard } from "../artboard";
import { htmlToNodes } from "../html/reader";
import type { DesignNode, DesignNodeInput } from "../types";
import { ARTBOARD_META } from "./canvas-page";
import { applyLayerChanges } from "./layer-changes";

const ASSET_PATH = /(?:\.\.\/)+design\/assets\//g;
const ARTBOARD_ID = new RegExp(`<meta\\s+name="${ARTBOARD_META}"\\s+content="([^"]*)"`, "i");

/** The id of the board that the mirror wrote a page for; undefined for a page that it did not write. */
export function pageArtboardId(page: string): string | undefined {
  return ARTBOARD_ID.exec(page)?.[1];
}

/** Whether a page is empty or ends within its body, as while another program is writing it. */
export function isPartialPage(page: string): boolean {
  return page.trim() === "" || (/<body[\s>]/i.test(page) && !/<\/body\s*>/i.test(page));
}

/** Reads the page of a new board. */
export function pageToTree(page: string, name = "Artboard"): DesignNode {
  return normalizeArtboard({ ...readRoot(page), name });
}

/**
 * Applies what another program changed in a board's page since it was `written`. Returns the board itself if that was
 * nothing.
 */
export function applyPageEdits(board: DesignNode, written: string, page: string): DesignNode {
  const edited = applyLayerChanges(board, readRoot(written), readRoot(page, board.id));
  return edited === board ? board : normalizeArtboard(edited);
}

/** The part of a page that holds the layers. */
export function pageBody(page: string): string {
  const body = /<body[^>]*>([\s\S]*?)<\/body\s*>/iy;
  // If the first tag has no end, no other one has. Trying each would take hours for a page of nothing but tags.
  body.lastIndex = Math.max(0, page.search(/<body/i));
  return body.exec(page)?.[1] ?? page;
}

function readRoot(page: string, id = "root"): DesignNodeInput {
  const layers = htmlToNodes(pageBody(page).replace(ASSET_PATH, "assets/"));
  const [root] = layers;
  if (layers.length === 1 && root?.type === "frame") return { ...root, id: root.id ?? id };
  const style = { "background-color": "#ffffff", display: "flex", "flex-direction": "column" };
  return { id, type: "frame", style, children: layers };
}
