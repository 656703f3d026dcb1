import { existsSync } from "node:fs";
import { mkdir, readdir, readFile, realpath, rename, stat } from "node:fs/promises";
import { dirname, isAbsolute, join } from "node:path";
import { DESIGN_DIR, MANIFEST_FILE } from "@shared/design/folder-layout";
import { arrayOrEmpty, formatJson } from "@shared/design/values";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";

const MAX_RECENT = 8;

/**
 * Returns the path of an account's list of recent designs. A list that was stored before lists were kept per account is
 * given to the first account that asks.
 */
export async function recentDesignsFile(userDataDir: string, userId: string | undefined): Promise<string> {
  const shared = join(userDataDir, "design-recent.json");
  if (!userId) return shared;
  const own = join(userDataDir, `design-recent.${userId}.json`);
  if (!existsSync(own) && existsSync(shared)) await rename(shared, own);
  return own;
}

/** Returns the path of the most recently written list, which belongs to the account that last used the app. */
export async function lastRecentDesignsFile(userDataDir: string): Promise<string> {
  const names = await readdir(userDataDir).catch(ignored("no list exists yet", []));
  const lists = names
    .filter((name) => /^design-recent(\.[\w-]+)?\.json$/.test(name))
    .map((name) => join(userDataDir, name));
  const times = await Promise.all(lists.map(async (file) => ({ file, at: (await stat(file)).mtimeMs })));
  return times.sort((a, b) => b.at - a.at)[0]?.file ?? join(userDataDir, "design-recent.json");
}

/** Returns the real paths of the recent designs that still exist, newest first. */
export async function recentDesigns(file: string): Promise<string[]> {
  const folders = await Promise.all((await storedFolders(file)).map(existingDesign));
  return [...new Set(folders.filter((folder) => folder !== undefined))];
}

export async function addRecentDesign(file: string, folder: string): Promise<void> {
  const folders = new Set([folder, ...(await storedFolders(file))]);
  await mkdir(dirname(file), { recursive: true });
  await replaceFile(file, formatJson([...folders].slice(0, MAX_RECENT)));
}

async function storedFolders(file: string): Promise<string[]> {
  try {
    const stored = arrayOrEmpty(JSON.parse(await readFile(file, "utf8")));
    return stored.filter((entry) => typeof entry === "string").filter(isAbsolute);
  } catch {
    return []; // A missing or damaged list counts as empty.
  }
}

async function existingDesign(folder: string): Promise<string | undefined> {
  try {
    const real = await realpath(folder);
    return (await stat(join(real, DESIGN_DIR, MANIFEST_FILE))).isFile() ? real : undefined;
  } catch {
    return undefined; // The folder was moved or deleted, or its disk is not connected.
  }
}
