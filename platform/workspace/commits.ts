import { mkdir, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { z } from "zod";
import type { Computer } from "../computer/computer";
import { sha256 } from "../records/sha256";
import { keyedQueue } from "../server/keyed-queue";
import type { Blob, Repository } from "./repository";
import { scanFiles } from "./scan";

/** The number of concurrent writes. Each waits for the disk, so storing many files one by one would take minutes. */
const FILES_AT_ONCE = 32;

/** The state of a computer's files at its last commit. Files with an unchanged stamp need not be read again. */
const snapshotSchema = z.array(
  z.tuple([z.string(), z.object({ stamp: z.string(), oid: z.string(), mode: z.string() })]),
);

export interface Author {
  readonly name: string;
  readonly email: string;
}

/** Identifies a repository, which contains the history of one user's threads with one bot. */
export interface RepositoryKey {
  readonly projectId: string;
  readonly ownerId: string;
}

/**
 * Commits the files of threads. There is one repository per bot and user, because commits reveal files and prompts that
 * other users must not see. Each thread has its own workspace. A commit therefore contains only the changes on one
 * computer since its previous commit, and does not affect the files of other threads.
 */
export interface Commits {
  commit(computer: Computer, message: string, author: Author): Promise<void>;
  /** Runs `read` once all commits requested earlier are written. */
  read<Result>(key: RepositoryKey, read: (repository: Repository) => Promise<Result>): Promise<Result>;
  forget(computer: Computer): Promise<void>;
  /** Deletes the bot's repository for one user, or all its repositories if `ownerId` is undefined. */
  erase(projectId: string, ownerId?: string): Promise<void>;
}

export function openCommits(folder: string): Commits {
  const enqueue = keyedQueue();
  const withRepository: Commits["read"] = ({ projectId, ownerId }, use) =>
    enqueue(projectId, async () => {
      // Loaded on demand, to keep the Git library out of the platform's start-up.
      const { Repository } = await import("./repository");
      await mkdir(join(folder, projectId, ownerId), { recursive: true, mode: 0o700 });
      return use(new Repository(join(folder, projectId, ownerId, "git")));
    });

  return {
    read: withRepository,
    async commit(computer, message, author) {
      const { projectId, ownerId, files } = computer;
      if (!projectId) return;
      await withRepository({ projectId, ownerId }, async (repository) => {
        const file = snapshotFile(projectId, computer);
        const unreadable: string[] = [];
        const [snapshot, found] = await Promise.all([readSnapshot(file), scanFiles(files, "", unreadable)]);
        const changes = new Map<string, Blob | null>();
        for (const path of snapshot.keys()) {
          if (found.has(path) || unreadable.some((prefix) => path.startsWith(prefix))) continue;
          snapshot.delete(path);
          changes.set(path, null);
        }
        let isStale = changes.size > 0;
        const changed = [...found].filter(([path, { stamp }]) => snapshot.get(path)?.stamp !== stamp);
        while (changed.length > 0) {
          const stored = changed.splice(0, FILES_AT_ONCE).map(async ([path, { stamp, isExecutable }]) => {
            const known = snapshot.get(path);
            const bytes = await files.read(path).catch(ignored("the next commit tries again"));
            if (!bytes) return;
            const blob = await repository.writeBlob(bytes, isExecutable);
            if (blob.oid !== known?.oid || blob.mode !== known.mode) changes.set(path, blob);
            snapshot.set(path, { ...blob, stamp });
            isStale = true;
          });
          await Promise.all(stored);
        }
        if (changes.size > 0) await repository.commit(changes, message, author);
        if (!isStale) return;
        await mkdir(dirname(file), { recursive: true });
        await replaceFile(file, JSON.stringify([...snapshot]));
      });
    },
    async forget(computer) {
      const { projectId } = computer;
      if (projectId) await enqueue(projectId, () => rm(snapshotFile(projectId, computer), { force: true }));
    },
    erase: (projectId, ownerId = "") =>
      enqueue(projectId, () => rm(join(folder, projectId, ownerId), { recursive: true, force: true })),
  };

  /**
   * Returns the path of a computer's snapshot. It must not contain the computer's id, which gives access to previews.
   */
  function snapshotFile(projectId: string, { id, ownerId }: Computer): string {
    const name = sha256(id).slice(0, 24);
    return join(folder, projectId, ownerId, "snapshots", `${name}.json`);
  }
}

async function readSnapshot(file: string) {
  return new Map(snapshotSchema.parse(JSON.parse(readTextIfExists(file) ?? "[]")));
}
