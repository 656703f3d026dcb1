import { mkdir, open, rm } from "node:fs/promises";
import { basename, extname, join } from "node:path";
import type { Download } from "playwright-core";

/** Saves a downloaded file in the folder, with a number in its name if the name is taken. Returns its path. */
export async function saveDownload(
  download: Pick<Download, "suggestedFilename" | "saveAs">,
  folder: string,
): Promise<string> {
  await mkdir(folder, { recursive: true });
  const name = basename(download.suggestedFilename().replaceAll("\\", "/")).replace(/^\.+/, "") || "download";
  const path = await reserve(folder, name);
  try {
    await download.saveAs(path);
    return path;
  } catch (error) {
    await rm(path, { force: true });
    throw error;
  }
}

/** Creates an empty file to reserve the name, in case of simultaneous downloads. */
async function reserve(folder: string, name: string): Promise<string> {
  const extension = extname(name);
  for (let number = 1; ; number++) {
    const path = join(folder, number === 1 ? name : `${basename(name, extension)} (${number})${extension}`);
    try {
      await (await open(path, "wx")).close();
      return path;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
  }
}
