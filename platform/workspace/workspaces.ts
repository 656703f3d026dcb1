import { join } from "node:path";
import type { TurnWorkspace } from "../agent/settings";
import type { Computer } from "../computer/computer";
import type { Platform, Service } from "../platform";
import { type BotFiles, openBotFiles } from "./bot-files";
import { type Author, type Commits, openCommits } from "./commits";

/**
 * The delay after which a user's change to the memory or the skills is stored, unless another computer needs it
 * earlier.
 */
const SYNC_DELAY_MS = 1000;

/**
 * The longest time that a tool waits for the commit of earlier changes. After a command that created tens of thousands
 * of files, the commit takes minutes, and may then contain some of the tool's changes.
 */
const COMMIT_WAIT_MS = 10_000;

const USER: Author = { name: "User", email: "" };
const AGENT: Author = { name: "Agent", email: "agent@orvane.local" };

/** The data that outlives a thread's computer: the bot's memory and installed skills, and the history of its files. */
export interface Workspaces extends Service {
  /** Updates the memory and the skills on the computer. */
  refresh(computer: Computer): Promise<void>;
  /** Call this when a user may have changed files, through the file routes or in a terminal. */
  noteUserActivity(computer: Computer): void;
  forTurn(computer: Computer): TurnWorkspace;
  readonly readRepository: Commits["read"];
  readonly addFiles: BotFiles["add"];
  /** Stores and releases the computer's data. Call this before the computer is deleted. */
  release(computer: Computer): Promise<void>;
  /** Deletes all data of a bot, or only the file history of one user. Delete the computers first. */
  erase(projectId: string, ownerId?: string): Promise<void>;
  stop(): Promise<void>;
}

/**
 * Opens the workspaces. If a sync or commit fails, the error is logged and the turn continues; the next one includes
 * the changes.
 */
export function openWorkspaces({ records, folder }: Pick<Platform, "records" | "folder">): Workspaces {
  const botFiles = openBotFiles(records);
  const commits = openCommits(join(folder, "repositories"));
  const pendingSyncs = new Map<Computer, NodeJS.Timeout>();
  /** The latest commit of each computer whose files no user has changed since. */
  const committed = new WeakMap<Computer, Promise<void>>();
  const released = new WeakSet<Computer>();
  const running = new Set<Promise<void>>();

  return {
    readRepository: commits.read,
    addFiles: botFiles.add,
    refresh,
    noteUserActivity(computer) {
      committed.delete(computer);
      if (!pendingSyncs.has(computer)) pendingSyncs.set(computer, setTimeout(sync, SYNC_DELAY_MS, computer).unref());
    },
    forTurn(computer) {
      let baseline: Promise<void> | undefined;
      return {
        prepare: () => refresh(computer),
        beforeTool() {
          baseline ??= Promise.race([
            committed.get(computer) ?? commit(computer, "Changes made outside a turn", USER),
            new Promise<void>((resolve) => setTimeout(resolve, COMMIT_WAIT_MS).unref()),
          ]);
          return baseline;
        },
        finish(subject) {
          if (!baseline) return;
          void sync(computer);
          void commit(computer, subject || "Changed files", AGENT);
        },
      };
    },
    async release(computer) {
      const lastSync = sync(computer);
      released.add(computer);
      await lastSync;
      botFiles.forget(computer);
      await commits.forget(computer);
    },
    async erase(projectId, ownerId) {
      if (ownerId === undefined) botFiles.erase(projectId);
      await commits.erase(projectId, ownerId);
    },
    async stop() {
      await Promise.all([...[...pendingSyncs.keys()].map(sync), ...running]);
    },
  };

  async function refresh(computer: Computer): Promise<void> {
    const changed = [...pendingSyncs.keys()].filter(({ projectId }) => projectId === computer.projectId);
    await Promise.all([...changed, computer].map(sync));
  }

  function sync(computer: Computer): Promise<void> {
    clearTimeout(pendingSyncs.get(computer));
    pendingSyncs.delete(computer);
    if (released.has(computer)) return Promise.resolve();
    return trackWork(botFiles.sync(computer), "A bot's memory and skills could not be synced");
  }

  function commit(computer: Computer, message: string, author: Author): Promise<void> {
    const done = trackWork(commits.commit(computer, message, author), "A bot's files could not be committed");
    committed.set(computer, done);
    return done;
  }

  function trackWork(work: Promise<void>, failure: string): Promise<void> {
    const done: Promise<void> = work
      .catch((error) => console.error(`[platform] ${failure}:`, error))
      .finally(() => running.delete(done));
    running.add(done);
    return done;
  }
}
