import { randomUUID } from "node:crypto";
import { constants, createWriteStream, mkdirSync } from "node:fs";
import { type FileHandle, lstat, mkdir, open, readdir, rename, rm, rmdir, unlink } from "node:fs/promises";
import { join } from "node:path";
import { pipeline } from "node:stream/promises";
import type { ComputerFile, ComputerFiles } from "../computer";
import { Problem } from "../problem";
import { ITSELF, openFolder, openFolderItself, withEntry, withTarget } from "./entry";
import { inWords } from "./in-words";
import { OWN_FOLDERS, partsOf } from "./paths";

/** `ComputerFiles` plus the operations that only the HTTP routes need. */
export interface FolderFiles extends ComputerFiles {
  /** Opens a regular file for reading; the caller closes it. */
  open(path: string): Promise<FileHandle>;
  /** Writes an upload to a staging file, which the computer cannot see until `place` moves it. */
  receive(bytes: AsyncIterable<Uint8Array>): Promise<ReceivedFile>;
  /** Deletes the staging files of uploads that a platform shutdown interrupted. */
  forgetReceived(): Promise<void>;
}

export interface ReceivedFile {
  readonly size: number;
  /** Moves the file to `path`, replacing any file there, and returns the absolute path. */
  place(path: string): Promise<string>;
  /** Deletes the staging file; does nothing after `place`. */
  drop(): Promise<void>;
}

/** Creates a new computer's root folder and its top-level folders. */
export function makeOwnFolders(root: string): void {
  for (const name of OWN_FOLDERS) mkdirSync(join(root, name), { recursive: true });
}

/** Returns file access for the computer whose top-level folders are in `root`. */
export function filesIn(root: string): FolderFiles {
  const incoming = join(root, "incoming");
  const files: FolderFiles = {
    open: (path) =>
      inWords(path, () => withTarget(root, partsOf(path), (entry) => openFile(entry, constants.O_RDONLY))),
    async read(path) {
      const file = await files.open(path);
      return file.readFile().finally(() => file.close());
    },
    write: (path, bytes) =>
      inWords(path, async () => {
        const parts = partsOf(path);
        await makeFolders(parts.slice(0, -1));
        const file = await withTarget(root, parts, (entry) => openFile(entry, constants.O_WRONLY | constants.O_CREAT));
        try {
          await file.truncate();
          await file.writeFile(bytes);
        } finally {
          await file.close();
        }
      }),
    list: (path) =>
      inWords(path, async () => {
        const parts = partsOf(path);
        const folder = await openFolder(root, parts);
        try {
          const entries = await readdir(folder.place, { withFileTypes: true });
          const described = entries.map(async (entry): Promise<ComputerFile> => {
            const isFolder = entry.isSymbolicLink()
              ? await leadsToFolder([...folder.parts, entry.name])
              : entry.isDirectory();
            return describe([...parts, entry.name], isFolder);
          });
          return (await Promise.all(described)).sort((one, other) => one.name.localeCompare(other.name));
        } finally {
          await folder.close();
        }
      }),
    remove: (path) => inWords(path, () => withEntry(root, inside(path), removeItself)),
    rename: (from, to) =>
      inWords(`${from} (to ${to})`, () =>
        withEntry(root, inside(from), (source) => withEntry(root, inside(to), (target) => rename(source, target))),
      ),
    makeFolder: (path) => inWords(path, () => makeFolders(partsOf(path))),
    exists: (path) =>
      inWords(path, () => withEntry(root, partsOf(path), (entry) => lstat(entry))).then(
        () => true,
        (problem) => {
          if (problem instanceof Problem && problem.status === 404) return false;
          throw problem;
        },
      ),
    async receive(bytes) {
      const kept = join(incoming, randomUUID());
      await mkdir(incoming, { recursive: true });
      const file = createWriteStream(kept, { flags: "wx" });
      const drop = () => rm(kept, { force: true });
      try {
        await inWords("the sent file", () => pipeline(bytes, file));
      } catch (problem) {
        await drop();
        throw problem;
      }
      return {
        size: file.bytesWritten,
        place: (path) =>
          inWords(path, async () => {
            const parts = inside(path);
            await makeFolders(parts.slice(0, -1));
            await withEntry(root, parts, (entry) => rename(kept, entry));
            return `/${parts.join("/")}`;
          }),
        drop,
      };
    },
    forgetReceived: () => rm(incoming, { recursive: true, force: true }),
  };
  return files;

  /** Creates a folder and any missing parents. */
  async function makeFolders(parts: readonly string[]): Promise<void> {
    const found = await openFolder(root, parts).catch((problem: NodeJS.ErrnoException) => {
      if (problem.code === "ENOTDIR") throw new Problem(409, `A file is in the way: /${parts.join("/")}`);
      if (problem.code !== "ENOENT" || parts.length < 2) throw problem;
    });
    if (found) return found.close();
    await makeFolders(parts.slice(0, -1));
    await withEntry(root, parts, (entry) => mkdir(entry)).catch((problem: NodeJS.ErrnoException) => {
      if (problem.code !== "EEXIST") throw problem;
    });
  }

  async function leadsToFolder(parts: readonly string[]): Promise<boolean> {
    const folder = await openFolder(root, parts).catch(() => undefined);
    await folder?.close();
    return folder !== undefined;
  }
}

/** Splits a path that is about to be moved or removed. Throws for a top-level folder, which must stay. */
function inside(path: string): string[] {
  const parts = partsOf(path);
  if (parts.length > 1) return parts;
  throw new Problem(400, `/${parts[0]} itself stays where it is`);
}

function describe(parts: readonly string[], isFolder: boolean): ComputerFile {
  const [top, ...below] = parts;
  const absolute = `/${parts.join("/")}`;
  return {
    name: parts.at(-1) ?? "",
    path: top === OWN_FOLDERS[0] ? below.join("/") : absolute,
    absolute,
    type: isFolder ? "directory" : "file",
    ignored: false,
  };
}

async function openFile(entry: string, flags: number): Promise<FileHandle> {
  const file = await open(entry, flags | ITSELF, 0o644);
  if ((await file.stat()).isFile()) return file;
  await file.close();
  throw Object.assign(new Error("Not a file"), { code: "EISDIR" });
}

async function removeItself(entry: string, parts: readonly string[]): Promise<void> {
  if (!(await lstat(entry)).isDirectory()) return unlink(entry);
  const folder = await openFolderItself(entry, parts);
  try {
    const entries = await readdir(folder.place, { withFileTypes: true });
    const others = entries.filter((found) => !found.isDirectory());
    await Promise.all(others.map(({ name }) => unlink(join(folder.place, name))));
    for (const found of entries) {
      if (found.isDirectory()) await removeItself(join(folder.place, found.name), [...parts, found.name]);
    }
  } finally {
    await folder.close();
  }
  await rmdir(entry);
}
