import { mkdirSync, readdirSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { type FolderFiles, filesIn } from "../computer/files/folder-files";

/** Folders that are never published: the bot's own data and its Git history. */
const PRIVATE_NAMES = [".git", ".zendrel"];

/** The folders on the host that hold uploaded folders ("archives") and the versions that sites serve. */
export interface AppFiles {
  /** Copies a folder of a computer into a new archive. */
  archive(files: FolderFiles, path: string, archiveId: string): Promise<number>;
  /** Returns access to the files of an archive, which are in `/workspace`. */
  archived(archiveId: string): FolderFiles;
  archivedWorkspace(archiveId: string): string;
  versionFolder(version: string): string;
  removeArchive(archiveId: string): Promise<void>;
  removeVersion(version: string): Promise<void>;
  /** Deletes all other archives and versions, which a crash may have left behind. */
  removeAllBut(archiveIds: ReadonlySet<string>, versions: ReadonlySet<string>): Promise<void>;
}

export function openAppFiles(root: string): AppFiles {
  const [archives, versions] = [join(root, "archives"), join(root, "versions")];
  for (const folder of [archives, versions]) mkdirSync(folder, { recursive: true, mode: 0o700 });
  const remove = (folder: string) => rm(folder, { recursive: true, force: true });
  const workspaceOf = (archiveId: string) => join(archives, archiveId, "workspace");
  return {
    archive: (files, path, archiveId) => files.copyOut(path, workspaceOf(archiveId), PRIVATE_NAMES),
    archived: (archiveId) => filesIn(join(archives, archiveId)),
    archivedWorkspace: workspaceOf,
    versionFolder: (version) => join(versions, version),
    removeArchive: (archiveId) => remove(join(archives, archiveId)),
    removeVersion: (version) => remove(join(versions, version)),
    async removeAllBut(archiveIds, keptVersions) {
      const listUnknown = (folder: string, known: ReadonlySet<string>) =>
        readdirSync(folder).flatMap((name) => (known.has(name) ? [] : join(folder, name)));
      await Promise.all([...listUnknown(archives, archiveIds), ...listUnknown(versions, keptVersions)].map(remove));
    },
  };
}
