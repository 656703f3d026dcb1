import { readFile, realpath, stat, writeFile } from "node:fs/promises";
import { basename, extname, join, relative, sep } from "node:path";
import type { IdeUploadRef } from "@shared/code-remote/commands";
import { fileText, resolveInFolder } from "../../daemon/engine/folder";
import { PICTURES } from "../../daemon/pictures";
import { MAX_MEDIA, type MediaContent, TOO_LARGE } from "./media";
import { isBlankWithoutModules, selfContainedPage } from "./self-contained-page";

const TEXTS: Readonly<Record<string, string>> = {
  ".html": "text/html",
  ".htm": "text/html",
  ".css": "text/css",
  ".js": "text/javascript",
  ".md": "text/markdown",
  ".markdown": "text/markdown",
};
const PHOTO_ENDINGS: Readonly<Record<IdeUploadRef["mime"], string>> = {
  "image/png": "png",
  "image/jpeg": "jpg",
  "image/gif": "gif",
  "image/webp": "webp",
};
/** A placeholder origin for the chat's folder, used to resolve the relative URLs of an HTML file. */
const FOLDER_ORIGIN = "http://folder.invalid";

/**
 * Reads a file for the phone. Rejects with a message for the user if a symbolic link leads out of the chat's folder.
 */
export async function openChatFile(folder: string, path: string): Promise<MediaContent> {
  const root = await realpath(folder);
  const file = await readInside(root, path);
  if (file.mime !== "text/html") return file;
  const address = new URL(`${FOLDER_ORIGIN}/${relative(root, file.path).split(sep).map(encodeURIComponent).join("/")}`);
  const source = file.bytes.toString();
  // The phone can't load module scripts, so this page would be blank. As plain text, it shows its source instead.
  if (isBlankWithoutModules(source, address)) return { ...file, mime: "text/plain" };
  const html = await selfContainedPage(source, address, async ({ origin, pathname }) => {
    if (origin !== FOLDER_ORIGIN) return undefined;
    return readInside(root, join(root, decodeURIComponent(pathname)));
  });
  return { ...file, bytes: Buffer.from(html) };
}

/** Stores a photo in the chat's folder. Returns its file name, which is unique. */
export async function savePhoto(folder: string, bytes: Buffer, mime: IdeUploadRef["mime"]): Promise<string> {
  for (let number = 1; ; number++) {
    const name = `photo-${number}.${PHOTO_ENDINGS[mime]}`;
    try {
      await writeFile(join(folder, name), bytes, { flag: "wx" });
      return name;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
  }
}

async function readInside(root: string, path: string): Promise<MediaContent & { readonly path: string }> {
  const real = await resolveInFolder(root, path).catch(() => {
    throw new Error("That file is outside the chat's folder.");
  });
  const stats = await stat(real).catch(() => {
    throw new Error("There is no such file in the chat's folder.");
  });
  if (!stats.isFile()) throw new Error("Only files can be shown on the phone.");
  if (stats.size > MAX_MEDIA) throw new Error(TOO_LARGE);
  const bytes = await readFile(real);
  const ending = extname(real).toLowerCase();
  const file = { path: real, name: basename(real) };
  const picture = PICTURES[ending];
  if (picture) return { ...file, bytes, mime: picture };
  const text = fileText(bytes);
  if (text === undefined) throw new Error("The phone can show only pictures and text.");
  return { ...file, bytes: Buffer.from(text), mime: TEXTS[ending] ?? "text/plain" }; // The phone expects UTF-8.
}
