/* The images of a design. Every `root` is the real path of a design's folder. */

import { realpath } from "node:fs/promises";
import { tmpdir } from "node:os";
import { basename, extname, isAbsolute, join, parse, resolve } from "node:path";
import { ASSET_SOURCE, ASSETS_DIR, DESIGN_DIR } from "@shared/design/folder-layout";
import { IMAGE_SIZE_ERROR, MAX_ASSET_BYTES } from "@shared/design/limits";
import { ignoreCode } from "@shared/errors/ignore-code";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { readBytes } from "./design-files";
import { containsPath, insideFolder } from "./design-paths";

/** The accepted extensions and their media types. */
const IMAGE_TYPES: ReadonlyMap<string, string> = new Map([
  [".png", "image/png"],
  [".jpg", "image/jpeg"],
  [".jpeg", "image/jpeg"],
  [".gif", "image/gif"],
  [".webp", "image/webp"],
  [".avif", "image/avif"],
  [".svg", "image/svg+xml"],
]);

export const IMAGE_FILTER = {
  name: "Images",
  extensions: [...IMAGE_TYPES.keys()].map((extension) => extension.slice(1)),
};

const NOT_AN_ASSET = "That image is not in this design's assets";
const NOT_IN_FOLDER = "That image is not in this design's folder";

const MAX_STEM = 80;
const MAX_IMAGE_PATH = 1000;
/** Matches the path of an image that a tool of the code application saved in the system's temporary folder. */
const TOOL_ATTACHMENT = /[\\/]havrel-attachments-[\w-]{1,40}[\\/][0-9a-f]{64}\.(?:png|jpe?g|gif|webp)$/i;

/**
 * Stores an image under a free name and returns its `assets/…` source. If the same bytes are already stored, returns
 * that source.
 */
export async function writeAsset(root: string, name: unknown, bytes: unknown): Promise<string> {
  const isStorable = bytes instanceof Uint8Array && bytes.length > 0 && bytes.length <= MAX_ASSET_BYTES;
  if (!isStorable) throw new Error(IMAGE_SIZE_ERROR);
  const { name: stem, ext } = parse(assetFileName(String(name)));

  for (let number = 1; ; number++) {
    const source = `${ASSETS_DIR}/${stem}${number > 1 ? `-${number}` : ""}${ext}`;
    const file = await insideFolder(root, join(root, DESIGN_DIR, source), { create: true });
    if (!(await realpath(file).catch(ignoreCode("ENOENT")))) {
      await replaceFile(file, bytes);
      return source;
    }
    const existing = await readBytes(file, bytes.length, IMAGE_SIZE_ERROR).catch(
      ignored("a file that cannot be read is not the same picture"),
    );
    if (existing?.equals(bytes)) return source;
  }
}

function assetFileName(name: string): string {
  const { name: stem, ext } = parse(name);
  if (!IMAGE_TYPES.has(ext.toLowerCase()))
    throw new Error("That file is not a PNG, JPEG, GIF, WebP, AVIF or SVG image");
  const safeStem = stem.replace(/[^\w.-]+/g, "-").replace(/^[-.]+|[-.]+$/g, "");
  return (safeStem.slice(0, MAX_STEM) || "image") + ext.toLowerCase();
}

/** Returns the data URL of an `assets/…` source. */
export async function readAsset(root: string, source: unknown): Promise<string> {
  if (typeof source !== "string" || !ASSET_SOURCE.test(source)) throw new Error(NOT_AN_ASSET);
  const type = mediaType(source);
  const file = join(root, DESIGN_DIR, decodeURIComponent(source));
  const url = await readDataUrl(await insideFolder(root, file), type);
  if (!url) throw new Error(NOT_AN_ASSET);
  return url;
}

/** Returns the data URL of an image that an agent refers to by path or file URL. */
export async function readImage(root: string, location: unknown): Promise<string> {
  const text = typeof location === "string" ? location.trim() : "";
  const path = text.replace(/^file:\/\/(?:\/(?=[a-z]:))?/i, "");
  if (path === "" || path.length > MAX_IMAGE_PATH) throw new Error("That image path is invalid");
  // Try both forms, because agents write paths with or without URL encoding, and "%" may occur in either.
  const url = (await findImage(root, path)) ?? (await findImage(root, decodedPath(path)));
  if (!url) throw new Error(NOT_IN_FOLDER);
  return url;
}

function decodedPath(path: string): string {
  return path.replace(/(?:%[0-9a-f]{2})+/gi, (code) => {
    try {
      return decodeURIComponent(code);
    } catch {
      return code;
    }
  });
}

async function findImage(root: string, path: string): Promise<string | undefined> {
  const isAttachment = isAbsolute(path) && !isNetworkPath(path) && TOOL_ATTACHMENT.test(path);
  const attachment = isAttachment && (await readIfInside(await realpath(tmpdir()), path));
  if (attachment) return attachment;

  // Agents often prefix a relative path with the name of the design's folder.
  const [first, ...rest] = path.split(/[\\/]/);
  const candidates = [resolve(root, path), ...(first === basename(root) ? [resolve(root, ...rest)] : [])];
  for (const candidate of candidates.filter((file) => containsPath(root, file))) {
    const url = await readIfInside(root, candidate);
    if (url) return url;
  }
  return undefined;
}

/** Reads a file if its real path is inside `folder`. */
async function readIfInside(folder: string, file: string): Promise<string | undefined> {
  const type = mediaType(file);
  const real = await realpath(file).catch(ignored("the missing file is reported below"));
  return real && containsPath(folder, real) ? readDataUrl(real, type) : undefined;
}

async function readDataUrl(file: string, type: string): Promise<string | undefined> {
  const bytes = await readBytes(file, MAX_ASSET_BYTES, "That image is too large");
  return bytes && `data:${type};base64,${bytes.toString("base64")}`;
}

function mediaType(file: string): string {
  const type = IMAGE_TYPES.get(extname(file).toLowerCase());
  if (!type) throw new Error("That file is not an image");
  return type;
}
