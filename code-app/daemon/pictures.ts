import { realpath } from "node:fs/promises";
import { extname } from "node:path";
import { readRegularFile, resolveInFolder } from "./engine/folder";

/** The media types of the pictures that chats show, by file extension. */
export const PICTURES: Readonly<Record<string, string>> = {
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".gif": "image/gif",
  ".webp": "image/webp",
  ".avif": "image/avif",
  ".bmp": "image/bmp",
  ".svg": "image/svg+xml",
};

export function isPicture(path: string): boolean {
  return extname(path).toLowerCase() in PICTURES;
}

/** Reads a picture of a chat's folder as a data URL. Rejects other files, and paths that lead out of the folder. */
export async function readPicture(folder: string, path: string): Promise<string> {
  const file = await resolveInFolder(await realpath(folder), path);
  if (!isPicture(file)) throw new Error("it is not a picture");
  const bytes = await readRegularFile(file);
  return `data:${PICTURES[extname(file).toLowerCase()]};base64,${bytes.toString("base64")}`;
}
