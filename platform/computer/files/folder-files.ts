import { randomUUID } from "node:crypto";
import { constants, createWriteStream, mkdirSync } from "node:fs";
import { cp, type FileHandle, lstat, mkdir, open, readdir, rename, rm, rmdir, unlink } from "node:fs/promises";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import { ignoreCode } from "@shared/errors/ignore-code";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";
import type { ComputerFile, ComputerFiles, FileStatus } from "../computer";
import { ComputerError } from "../computer-error";
import { copyFolder } from "./copy-folder";
import { NO_FOLLOW, openFolder, openFolderWithoutLinks, withEntry, withTarget } from "./entry";
import { withFileErrors } from "./file-errors";
import { parsePath, TOP_LEVEL_FOLDERS } from "./paths";

/** The maximum size of a file that `read` loads into memory. A command can create a file of any size instantly. */
const READ_MEGABYTES_MAX = 64;

/** `ComputerFiles` plus the operations that only the HTTP routes need. */
export interface FolderFiles extends ComputerFiles {
  /** Opens a regular file for reading; the caller closes it. */
  open(path: string): Promise<FileHandle>;
  /** Writes an upload to a staging file, which the computer cannot see until `moveTo` moves it. */
  stageUpload(bytes: AsyncIterable<Uint8Array>): Promise<ReceivedFile>;
  /** Deletes the staging files of uploads that a platform shutdown interrupted. */
  clearStagedUploads(): Promise<void>;
  /** Copies a host folder into the workspace of a computer that has never run. */
  fillWorkspace(source: string): Promise<void>;
  /** Copies a folder to the host; see `copyFolder`. */
  copyOut(path: string, target: string, skipped?: readonly string[]): Promise<number>;
}

export interface ReceivedFile {
  readonly size: number;
  /** Moves the file to `path`, replacing any file there, and returns the absolute path. */
  moveTo(path: string): Promise<string>;
  /** Deletes the staging file; does nothing after `moveTo`. */
  drop(): Promise<void>;
}

export function createTopLevelFolders(root: string): void {
  for (const name of TOP_LEVEL_FOLDERS) mkdirSync(join(root, name), { recursive: true });
}

/** Returns file access for the computer whose top-level folders are in `root`. */
export function filesIn(root: string): FolderFiles {
  const incoming = join(root, "incoming");
  const files: FolderFiles = {
    open: (path) =>
      withFileErrors(path, () => withTarget(root, parsePath(path), (entry) => openFile(entry, constants.O_RDONLY))),
    async read(path) {
      const file = await files.open(path);
      try {
        const { size } = await file.stat();
        if (size > READ_MEGABYTES_MAX * 1024 * 1024) {
          throw new ComputerError(413, `That file is larger than ${READ_MEGABYTES_MAX} MB: ${path}`);
        }
        const { buffer, bytesRead } = await file.read(Buffer.alloc(size), 0, size, 0);
        return buffer.subarray(0, bytesRead);
      } finally {
        await file.close();
      }
    },
    write: (path, bytes) =>
      withFileErrors(path, async () => {
        const parts = parsePath(path);
        await makeFolders(parts.slice(0, -1));
        await withTarget(root, parts, async (entry) => {
          // Reject symbolic links and anything else that is not a writable file. Do not create a missing file here: if
          // the disk is full, it would stay empty, and an empty file would replace the bot's copy on other computers.
          await (await openFile(entry, constants.O_WRONLY).catch(ignoreCode("ENOENT")))?.close();
          await replaceFile(entry, bytes);
        });
      }),
    list: (path) =>
      withFileErrors(path, async () => {
        const parts = parsePath(path);
        const folder = await openFolder(root, parts);
        try {
          const entries = await readdir(folder.place, { withFileTypes: true });
          const described = entries.map(async (entry): Promise<ComputerFile> => {
            const isFolder = entry.isSymbolicLink()
              ? await leadsToFolder([...folder.parts, entry.name])
              : entry.isDirectory();
            const stats = entry.isFile()
              ? await lstat(join(folder.place, entry.name)).catch(ignoreCode("ENOENT"))
              : undefined;
            const version = stats && { size: stats.size, modified: stats.mtimeMs };
            return { ...describeFile([...parts, entry.name], isFolder), ...version };
          });
          return (await Promise.all(described)).sort((one, other) => one.name.localeCompare(other.name));
        } finally {
          await folder.close();
        }
      }),
    inspect: (path) =>
      withFileErrors(path, async () => {
        const folder = await openFolder(root, parsePath(path));
        try {
          const statuses = await Promise.all((await readdir(folder.place)).map((name) => statusOf(folder.place, name)));
          return statuses.filter((status) => status !== undefined);
        } finally {
          await folder.close();
        }
      }),
    remove: (path) => withFileErrors(path, () => withEntry(root, partsBelowTopLevel(path), removeEntry)),
    rename: (from, to) =>
      withFileErrors(`${from} (to ${to})`, () =>
        withEntry(root, partsBelowTopLevel(from), (source) =>
          withEntry(root, partsBelowTopLevel(to), (target) => rename(source, target)),
        ),
      ),
    makeFolder: (path) => withFileErrors(path, () => makeFolders(parsePath(path))),
    exists: (path) =>
      withFileErrors(path, () => withEntry(root, parsePath(path), (entry) => lstat(entry))).then(
        () => true,
        (error) => {
          if (error instanceof ComputerError && error.status === 404) return false;
          throw error;
        },
      ),
    async stageUpload(bytes) {
      const staged = join(incoming, randomUUID());
      await mkdir(incoming, { recursive: true });
      const file = createWriteStream(staged, { flags: "wx" });
      const removeStaged = () => rm(staged, { force: true });
      try {
        await withFileErrors("the sent file", () => pipeline(bytes, file));
      } catch (error) {
        await removeStaged();
        throw error;
      }
      return {
        size: file.bytesWritten,
        moveTo: (path) =>
          withFileErrors(path, async () => {
            const parts = partsBelowTopLevel(path);
            await makeFolders(parts.slice(0, -1));
            await withEntry(root, parts, (entry) => rename(staged, entry));
            return `/${parts.join("/")}`;
          }),
        drop: removeStaged,
      };
    },
    clearStagedUploads: () => rm(incoming, { recursive: true, force: true }),
    fillWorkspace: (source) => cp(source, join(root, "workspace"), { recursive: true, verbatimSymlinks: true }),
    copyOut: (path, target, skipped = []) =>
      withFileErrors(path, () => copyFolder(root, parsePath(path), target, skipped)),
  };
  return files;

  /** Creates a folder and any missing parents. */
  async function makeFolders(parts: readonly string[]): Promise<void> {
    const found = await openFolder(root, parts).catch((error: NodeJS.ErrnoException) => {
      if (error.code === "ENOTDIR") throw new ComputerError(409, `A file is in the way: /${parts.join("/")}`);
      if (error.code !== "ENOENT" || parts.length < 2) throw error;
    });
    if (found) return found.close();
    await makeFolders(parts.slice(0, -1));
    await withEntry(root, parts, (entry) => mkdir(entry)).catch((error: NodeJS.ErrnoException) => {
      if (error.code !== "EEXIST") throw error;
    });
  }

  async function leadsToFolder(parts: readonly string[]): Promise<boolean> {
    const folder = await openFolder(root, parts).catch(ignored("the link does not lead to a folder"));
    await folder?.close();
    return folder !== undefined;
  }
}

/** Splits a path that is about to be moved or removed. Throws for a top-level folder, which must stay. */
function partsBelowTopLevel(path: string): string[] {
  const parts = parsePath(path);
  if (parts.length > 1) return parts;
  throw new ComputerError(400, `/${parts[0]} itself stays where it is`);
}

function describeFile(parts: readonly string[], isFolder: boolean): ComputerFile {
  const [top, ...below] = parts;
  const absolute = `/${parts.join("/")}`;
  return {
    name: parts.at(-1) ?? "",
    path: top === TOP_LEVEL_FOLDERS[0] ? below.join("/") : absolute,
    absolute,
    type: isFolder ? "directory" : "file",
    ignored: false,
  };
}

async function statusOf(folder: string, name: string): Promise<FileStatus | undefined> {
  const stats = await lstat(join(folder, name)).catch(ignoreCode("ENOENT"));
  if (!stats?.isFile() && !stats?.isDirectory()) return undefined;
  const { size, mode, ino, ctimeMs } = stats;
  const stamp = `${ino}:${size}:${ctimeMs}`;
  return { name, size, stamp, isFolder: stats.isDirectory(), isExecutable: (mode & 0o100) !== 0 };
}

async function openFile(entry: string, flags: number): Promise<FileHandle> {
  const file = await open(entry, flags | NO_FOLLOW, 0o644);
  if ((await file.stat()).isFile()) return file;
  await file.close();
  throw Object.assign(new Error("Not a file"), { code: "EISDIR" });
}

async function removeEntry(entry: string, parts: readonly string[]): Promise<void> {
  if (!(await lstat(entry)).isDirectory()) return unlink(entry);
  const folder = await openFolderWithoutLinks(entry, parts);
  try {
    const entries = await readdir(folder.place, { withFileTypes: true });
    const others = entries.filter((found) => !found.isDirectory());
    await Promise.all(others.map(({ name }) => unlink(join(folder.place, name))));
    for (const found of entries) {
      if (found.isDirectory()) await removeEntry(join(folder.place, found.name), [...parts, found.name]);
    }
  } finally {
    await folder.close();
  }
  await rmdir(entry);
}
