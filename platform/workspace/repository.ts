import fs from "node:fs";
import { HTTPException } from "hono/http-exception";
import git, { type CommitObject, type TreeEntry } from "isomorphic-git";
import { type FileVersion, filePatch } from "./file-patch";

const BRANCH = "refs/heads/main";

/** The maximum total length of a commit's patches, which are held in memory. */
const DIFF_LENGTH_MAX = 16 * 1024 * 1024;

/** The writes in progress, by path. Equal files share a Git object, and writing it twice concurrently would fail. */
const writes = new Map<string, Promise<void>>();

/**
 * The file system of the Git library, with atomic writes. The library never rewrites an object whose file exists. An
 * object that a crash, a power failure or a full disk has truncated would therefore damage the repository permanently.
 */
const atomicFs = {
  promises: {
    ...fs.promises,
    writeFile(file: string, content: string | Uint8Array): Promise<void> {
      const write = writes.get(file) ?? replaceFile(file, content).finally(() => writes.delete(file));
      writes.set(file, write);
      return write;
    },
  },
};

async function replaceFile(file: string, content: string | Uint8Array): Promise<void> {
  await fs.promises.writeFile(`${file}.lock`, content, { flush: true });
  await fs.promises.rename(`${file}.lock`, file);
}

/** A file's Git object id and mode. */
export type Blob = Pick<TreeEntry, "oid" | "mode">;

/** Changes by path; null deletes the file. */
export type Changes = ReadonlyMap<string, Blob | null>;

export interface Commit extends CommitObject {
  readonly sha: string;
}

export interface ChangedFile {
  readonly path: string;
  readonly status: "added" | "deleted" | "modified";
  readonly patch: string;
}

/**
 * A bare Git repository with one branch. It is written object by object and never checked out, so no hook, filter or
 * setting of a workspace has any effect. The caller must not run two writes at once.
 */
export class Repository {
  readonly #at: { readonly fs: typeof atomicFs; readonly gitdir: string };

  constructor(gitdir: string) {
    this.#at = { fs: atomicFs, gitdir };
  }

  async writeBlob(bytes: Uint8Array, isExecutable: boolean): Promise<Blob> {
    return { oid: await git.writeBlob({ ...this.#at, blob: bytes }), mode: isExecutable ? "100755" : "100644" };
  }

  /** Commits changes on top of the latest commit. Does nothing if the files are already in that state. */
  async commit(changes: Changes, message: string, author: { name: string; email: string }): Promise<void> {
    await git.init({ ...this.#at, bare: true, defaultBranch: "main" });
    const [head] = await this.log(1);
    const changed = await this.#changeTree(head?.tree, changes);
    if (!changed && !head) return;
    const tree = changed ?? (await git.writeTree({ ...this.#at, tree: [] }));
    if (tree === head?.tree) return;
    const signature = { ...author, timestamp: Math.floor(Date.now() / 1000), timezoneOffset: 0 };
    const commit = { message, tree, parent: head ? [head.sha] : [], author: signature, committer: signature };
    const sha = await git.writeCommit({ ...this.#at, commit });
    await atomicFs.promises.writeFile(`${this.#at.gitdir}/${BRANCH}`, `${sha}\n`);
  }

  /** Returns the latest commits, newest first. */
  async log(depth: number): Promise<Commit[]> {
    if (!fs.existsSync(`${this.#at.gitdir}/${BRANCH}`)) return [];
    const commits = await git.log({ ...this.#at, ref: BRANCH, depth });
    return commits.map(({ oid, commit }) => ({ ...commit, sha: oid }));
  }

  /** Finds a commit by its full or abbreviated hash. */
  async find(sha: string): Promise<Commit | undefined> {
    try {
      const { oid, commit } = await git.readCommit({
        ...this.#at,
        oid: await git.expandOid({ ...this.#at, oid: sha }),
      });
      return { ...commit, sha: oid };
    } catch (error) {
      // Return undefined if no commit, or more than one, matches. Other errors mean a damaged repository.
      if (error instanceof git.Errors.NotFoundError || error instanceof git.Errors.AmbiguousError) return undefined;
      throw error;
    }
  }

  async diff({ tree, parent: [parent] }: Commit): Promise<ChangedFile[]> {
    const files: ChangedFile[] = [];
    let length = 0;
    for await (const file of this.#diffTrees("", parent && (await this.find(parent))?.tree, tree)) {
      length += file.patch.length;
      if (length > DIFF_LENGTH_MAX) throw new HTTPException(413, { message: "This commit is too large to show" });
      files.push(file);
    }
    return files;
  }

  /** Applies changes to a tree. Returns undefined if the result is empty. */
  async #changeTree(oid: string | undefined, changes: Changes): Promise<string | undefined> {
    const entries = await this.#readTree(oid);
    const inFolders = new Map<string, Map<string, Blob | null>>();
    for (const [path, blob] of changes) {
      const [name = "", ...below] = path.split("/");
      if (below.length > 0) inFolders.set(name, (inFolders.get(name) ?? new Map()).set(below.join("/"), blob));
      else if (blob) entries.set(name, { oid: blob.oid, mode: blob.mode, path: name, type: "blob" });
      else if (entries.get(name)?.type === "blob") entries.delete(name);
    }
    for (const [name, inFolder] of inFolders) {
      const before = oidOf(entries.get(name), "tree");
      const after = await this.#changeTree(before, inFolder);
      if (after) entries.set(name, { oid: after, mode: "040000", path: name, type: "tree" });
      else if (before) entries.delete(name);
    }
    return entries.size > 0 ? git.writeTree({ ...this.#at, tree: [...entries.values()] }) : undefined;
  }

  async *#diffTrees(prefix: string, oldOid?: string, newOid?: string): AsyncGenerator<ChangedFile> {
    if (oldOid === newOid) return;
    const [oldEntries, newEntries] = await Promise.all([this.#readTree(oldOid), this.#readTree(newOid)]);
    for (const name of [...new Set([...oldEntries.keys(), ...newEntries.keys()])].sort()) {
      const [oldEntry, newEntry] = [oldEntries.get(name), newEntries.get(name)];
      if (oldEntry?.oid === newEntry?.oid && oldEntry?.mode === newEntry?.mode) continue;
      const path = prefix + name;
      const [before, after] = await Promise.all([this.#readFile(oldEntry), this.#readFile(newEntry)]);
      const status = before ? (after ? "modified" : "deleted") : "added";
      if (before || after) yield { path, status, patch: filePatch(path, before, after) };
      yield* this.#diffTrees(`${path}/`, oidOf(oldEntry, "tree"), oidOf(newEntry, "tree"));
    }
  }

  async #readTree(oid: string | undefined): Promise<Map<string, TreeEntry>> {
    const entries = oid ? (await git.readTree({ ...this.#at, oid })).tree : [];
    return new Map(entries.map((entry) => [entry.path, entry]));
  }

  async #readFile(entry: TreeEntry | undefined): Promise<FileVersion | undefined> {
    if (entry?.type !== "blob") return undefined;
    const { blob } = await git.readBlob({ ...this.#at, oid: entry.oid });
    return { mode: entry.mode, bytes: Buffer.from(blob) };
  }
}

function oidOf(entry: TreeEntry | undefined, type: TreeEntry["type"]): string | undefined {
  return entry?.type === type ? entry.oid : undefined;
}
