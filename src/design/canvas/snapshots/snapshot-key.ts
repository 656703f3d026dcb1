import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";

/** Raise it when the same board would be drawn differently. */
const VERSION = 1;

/** Changes with everything that a board's picture depends on. */
export async function snapshotKey(board: DesignArtboard, tree: DesignNode, tokens: string): Promise<string> {
  const { id, width, height, mode = "" } = board;
  const text = JSON.stringify([VERSION, APP_CONFIG.version, id, width, height, mode, tokens, tree]);
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
