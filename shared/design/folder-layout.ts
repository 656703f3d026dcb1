import { isDesignId } from "./ids";

/** The subfolder that holds the design, inside the folder that the user picked. The names below lie inside it. */
export const DESIGN_DIR = "design";
export const MANIFEST_FILE = "design.json";
export const ARTBOARDS_DIR = "artboards";
export const TOKENS_FILE = "tokens.css";
export const ASSETS_DIR = "assets";
export const README_FILE = "README.md";
export const HISTORY_DIR = ".history";

/**
 * The text of a regular expression with the flag `u`. It matches an image source that refers to a file in the design's
 * own assets folder. No character in the file's name needs escaping in HTML, in a string literal or in a quoted `url()`.
 */
export const ASSET_PATTERN = `${ASSETS_DIR}/(?:\\p{Zs}*[\\p{L}\\p{M}\\p{N}_.@-]){1,120}`;
export const ASSET_SOURCE = new RegExp(`^${ASSET_PATTERN}$`, "u");

/** Returns the name of a board's file inside `ARTBOARDS_DIR`. */
export function artboardFileName(id: unknown): string {
  if (!isDesignId(id)) throw new Error("That artboard id is invalid");
  return `${id}.json`;
}
