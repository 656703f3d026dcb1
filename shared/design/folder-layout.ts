import { decodeUrlPart } from "../links/decode-url-part";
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
 * own assets folder. In the file's name, each ASCII character that would need escaping in HTML, in a string literal or
 * in `url()` is percent-encoded, and `decodeURIComponent` returns the file's path. The name cannot contain a slash,
 * encoded or not.
 */
export const ASSET_PATTERN = `${ASSETS_DIR}/(?:[\\w.@-]|[^\\p{Cc} -~]|%(?:2[0-9A-E]|3[A-F]|5[BDE]|60|7[B-E])){1,120}`;
export const ASSET_SOURCE = new RegExp(`^${ASSET_PATTERN}$`, "u");

/** Returns the source for a file in the assets folder. Its path may already be percent-encoded. */
export function assetSource(path: string): string {
  return (decodeUrlPart(path) ?? path).replace(/[ -,:-?[\]^`{-~]/g, percentEncode);
}

/** Percent-encodes a printable ASCII character. */
export function percentEncode(character: string): string {
  return `%${character.charCodeAt(0).toString(16).toUpperCase()}`;
}

/** Returns the name of a board's file inside `ARTBOARDS_DIR`. */
export function artboardFileName(id: unknown): string {
  if (!isDesignId(id)) throw new Error("That artboard id is invalid");
  return `${id}.json`;
}
