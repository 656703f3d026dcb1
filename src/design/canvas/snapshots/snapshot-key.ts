import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { sha256Hex } from "@/lib/text/utf8";

/** Raise it when the same board would be drawn differently. */
const VERSION = 1;

/** Changes with everything that a board's picture depends on. */
export function snapshotKey(board: DesignArtboard, tree: DesignNode, tokens: string): Promise<string> {
  const { id, width, height, mode = "" } = board;
  return sha256Hex(JSON.stringify([VERSION, APP_CONFIG.version, id, width, height, mode, tokens, tree]));
}
