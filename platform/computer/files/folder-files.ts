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

/** The files of a computer, and what only its HTTP routes need. */
export interface FolderFiles extends ComputerFiles {
  /** An ordinary file, open for reading; the caller closes it. */
  open(path: string): Promise<FileHandle>;
  /** Takes in a stream, outside the computer's own folders until `place` puts it there. */
  receive(bytes: AsyncIterable<Uint8Array>): Promise<ReceivedFile>;
  /** Clears away what uploads left that broke off with the platform. */
  forgetReceived(): Promise<void>;
}

export interface ReceivedFile {
  readonly size: number;
  /** Moves it to a path, in place of what is there, and answers that path in its absolute form. */
  place(path: string): Promise<string>;
  /** Forgets it, unless it was placed. */
  drop(): Promise<void>;
}

/** Makes the folder of a new computer, with its own folders in it. */
export function makeOwnFolders(root: string): void {
  for (const name of OWN_FOLDERS) mkdirSync(join(root, name), { recursive: true });
}

/** The files of the computer whose own folders lie in `root`. */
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

  /** Makes a folder with those above it, unless it is there. */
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

/** The parts of a path that may be moved or removed: the computer's own folders stay. */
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
