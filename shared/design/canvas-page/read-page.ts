import { normalizeArtboard } from "../artboard";
import { htmlToNodes } from "../html/reader";
import type { DesignNode, DesignNodeInput } from "../types";
import { ARTBOARD_META } from "./canvas-page";
import { applyLayerChanges } from "./layer-changes";

const ASSET_PATH = /(?<!\.\.\/)(?:\.\.\/)+design\/assets\//g;
const ARTBOARD_ID = new RegExp(`<meta\\s+name="${ARTBOARD_META}"\\s+content="([^"]*)"`, "i");

/** Returns the board id from a page that this app wrote; undefined for any other page. */
export function pageArtboardId(page: string): string | undefined {
  return ARTBOARD_ID.exec(page)?.[1];
}

/** Whether a page is empty or ends within its body, which happens while another program is writing it. */
export function isPartialPage(page: string): boolean {
  return page.trim() === "" || (/<body[\s>]/i.test(page) && !/<\/body\s*>/i.test(page));
}

/** Whether a page contains the markers of a merge conflict. Read as HTML, they would become texts of the board. */
export function hasMergeConflict(page: string): boolean {
  return /^<{7} /m.test(page) && /^>{7} /m.test(page);
}

/** Converts an HTML page to the layer tree of a new board. */
export function pageToTree(page: string, name = "Artboard"): DesignNode {
  return normalizeArtboard({ ...readRoot(page), name });
}

/**
 * Applies to a board what another program changed in its page, compared with the page that this app wrote. Returns the
 * board itself if nothing changed.
 */
export function applyPageEdits(board: DesignNode, written: string, page: string): DesignNode {
  const textIds = new Set(textLayerIds(board));
  const edited = applyLayerChanges(board, readRoot(written, "root", textIds), readRoot(page, board.id, textIds));
  return edited === board ? board : normalizeArtboard(edited);
}

function textLayerIds({ id, type, children = [] }: DesignNode): string[] {
  return type === "text" ? [id] : children.flatMap(textLayerIds);
}

/** Returns the part of a page that contains the layers. */
export function pageBody(page: string): string {
  const body = /<body[^>]*>([\s\S]*?)<\/body\s*>/iy;
  // If the first tag is not closed, none of the others is. Searching from each one would take hours for a page that
  // consists only of tags.
  body.lastIndex = Math.max(0, page.search(/<body/i));
  return body.exec(page)?.[1] ?? page;
}

function readRoot(page: string, id = "root", textIds?: ReadonlySet<string>): DesignNodeInput {
  const layers = htmlToNodes(pageBody(page).replace(ASSET_PATH, "assets/"), textIds);
  const [root] = layers;
  if (layers.length === 1 && root?.type === "frame") return { ...root, id: root.id ?? id };
  const style = { "background-color": "#ffffff", display: "flex", "flex-direction": "column" };
  return { id, type: "frame", style, children: layers };
}
