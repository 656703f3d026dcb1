import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { extract, ReadEntry } from "tar";

const RELEASE_FOLDER = "orvane";

/**
 * Unpacks a release into `parent` and returns its folder. Rejects archives that contain symbolic links or files outside
 * that folder.
 */
export async function unpackRelease(archive: string, parent: string, version: string): Promise<string> {
  let refused: string | undefined;
  await extract({
    file: archive,
    cwd: parent,
    strict: true,
    preserveOwner: false,
    filter(path, entry) {
      const segments = path.split(/[\\/]/);
      const isPlain = entry instanceof ReadEntry && (entry.type === "File" || entry.type === "Directory");
      if (!isPlain || segments[0] !== RELEASE_FOLDER || segments.includes("..")) refused ??= path;
      return refused === undefined;
    },
  });
  if (refused !== undefined)
    throw new Error(`the update's archive has an unsafe entry (${refused}) — refusing the update`);

  const folder = join(parent, RELEASE_FOLDER);
  const packaged = JSON.parse(
    await readFile(join(folder, "package.json"), "utf8").catch(ignored("refused below", "{}")),
  );
  if (packaged.version !== version)
    throw new Error(`the update's archive does not hold ${version} — refusing the update`);
  return folder;
}
