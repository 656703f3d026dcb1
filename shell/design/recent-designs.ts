import { mkdir, readFile, realpath, stat } from "node:fs/promises";
import { isAbsolute, join } from "node:path";
import { DESIGN_DIR, MANIFEST_FILE } from "@shared/design/folder-layout";
import { formatJson, listOf } from "@shared/design/values";
import { replaceFile } from "@shared/files/atomic-write";

const RECENT_FILE = "design-recent.json";
const MAX_RECENT = 8;

/** Returns the real paths of the recent designs that still exist, newest first. */
export async function recentDesigns(userDataDir: string): Promise<string[]> {
  const folders = await Promise.all((await storedFolders(userDataDir)).map(existingDesign));
  return [...new Set(folders.filter((folder) => folder !== undefined))];
}

export async function addRecentDesign(userDataDir: string, folder: string): Promise<void> {
  const folders = new Set([folder, ...(await storedFolders(userDataDir))]);
  await mkdir(userDataDir, { recursive: true });
  await replaceFile(join(userDataDir, RECENT_FILE), formatJson([...folders].slice(0, MAX_RECENT)));
}

async function storedFolders(userDataDir: string): Promise<string[]> {
  try {
    const stored = listOf(JSON.parse(await readFile(join(userDataDir, RECENT_FILE), "utf8")));
    return stored.filter((entry) => typeof entry === "string").filter(isAbsolute);
  } catch {
    return []; // A missing or damaged list starts again empty.
  }
}

async function existingDesign(folder: string): Promise<string | undefined> {
  try {
    const real = await realpath(folder);
    return (await stat(join(real, DESIGN_DIR, MANIFEST_FILE))).isFile() ? real : undefined;
  } catch {
    return undefined; // It was moved or deleted, or its disk is not connected.
  }
}
