import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { sha256Hex } from "@/lib/text/utf8";

/** The version of the renderer. Increase it when a change makes existing pictures out of date. */
const VERSION = 1;

/** Returns a hash of everything that affects a board's picture. */
export function snapshotKey(board: DesignArtboard, tree: DesignNode, tokens: string): Promise<string> {
  const { id, width, height, mode = "" } = board;
  return sha256Hex(JSON.stringify([VERSION, APP_CONFIG.version, id, width, height, mode, tokens, tree]));
}
