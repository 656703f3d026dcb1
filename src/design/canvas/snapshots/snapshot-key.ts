import { ASSET_PATTERN } from "@shared/design/folder-layout";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { sha256Hex } from "@/lib/text/utf8";

/** The version of the renderer. Increase it when a change makes existing pictures out of date. */
const VERSION = 1;
const IMAGES = new RegExp(`\\b${ASSET_PATTERN}`, "gu");

/**
 * Returns the cache key of a board's picture: a hash of the board, followed by the names of the design's own images in
 * it. The shell adds the versions of these images.
 */
export async function snapshotKey(board: DesignArtboard, tree: DesignNode, tokens: string): Promise<string> {
  const { id, width, height, mode = "" } = board;
  const content = JSON.stringify([VERSION, APP_CONFIG.version, id, width, height, mode, tokens, tree]);
  return [await sha256Hex(content), ...new Set(content.match(IMAGES))].join(" ");
}
