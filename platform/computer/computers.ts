import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, renameSync } from "node:fs";
import { chmod, readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { ignoreCode } from "@shared/errors/ignore-code";
import { z } from "zod";
import type { Platform } from "../platform";
import { sha256 } from "../records/sha256";
import type { ComputerHooks, Computers, RuntimeRoutes } from "./computer";
import { createTopLevelFolders } from "./files/folder-files";
import { serveComputers } from "./http/service";
import { findMachine } from "./machine/find-machine";
import { ThreadComputer, type Timing } from "./thread-computer";

const recordSchema = z.object({
  id: z.string(),
  ownerId: z.string(),
  projectId: z.string().optional(),
  createdAt: z.string(),
});

/** Test faults can slow down waking and shorten the idle timeout. */
const timingFaults = z.object({ wake: z.number().catch(0), sleep: z.number().catch(30 * 60 * 1000) });

/** The computers, including their running state, which the port proxy needs. */
export interface ThreadComputers extends Computers {
  byId(id: string): ThreadComputer | undefined;
}

const NO_HOOKS: ComputerHooks = { secrets: () => ({}), beforeAgentFilesRead: async () => {}, onUserActivity() {} };

/** Loads the platform's computers, all asleep. `runtimeRoutes` is a getter because the agents are created later. */
export function openComputers(
  platform: Platform,
  runtimeRoutes: () => RuntimeRoutes,
  hooks = NO_HOOKS,
): ThreadComputers {
  const records = platform.records("computers", recordSchema);
  const folder = join(platform.folder, "computers");
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const machine = findMachine(folder, Number(new URL(platform.address).port));
  machine.then(({ notice }) => notice && console.log(notice));
  const computers = new Map(records.values().map((record) => [record.id, createComputer(record)]));
  const byId = (id: string) => computers.get(id);
  platform.faults.onChange(() => {
    for (const computer of computers.values()) computer.watchIdleTime();
  });

  return {
    ...serveComputers(platform, byId, runtimeRoutes),
    byId,
    create(ownerId, projectId) {
      // The id becomes part of a host name, so it must be lower case (hex) as well as unguessable.
      const record = { id: randomBytes(16).toString("hex"), ownerId, projectId, createdAt: new Date().toISOString() };
      createTopLevelFolders(folderOf(record.id));
      records.put(record.id, record);
      const computer = createComputer(record);
      computers.set(record.id, computer);
      return computer;
    },
    async remove(id) {
      const computer = computers.get(id);
      computers.delete(id);
      records.remove(id);
      await computer?.sleep();
      await removeFolder(folderOf(id));
    },
    async stop() {
      await machine;
      await Promise.all([...computers.values()].map((computer) => computer.sleep()));
    },
  };

  /**
   * Returns the path of a computer's folder. Other users can see it in `ps` and `/proc`, so it must not contain the id,
   * which gives access to previews.
   */
  function folderOf(id: string): string {
    return join(folder, sha256(id).slice(0, 24));
  }

  function createComputer({ id, ownerId, projectId }: z.infer<typeof recordSchema>): ThreadComputer {
    // Earlier versions named the folder after the id.
    if (existsSync(join(folder, id))) renameSync(join(folder, id), folderOf(id));
    return new ThreadComputer({
      id,
      ownerId,
      projectId,
      hooks,
      folder: folderOf(id),
      startMachine: async (computerFolder) => (await machine).start(computerFolder),
      timing: (): Timing => {
        const { wake, sleep } = timingFaults.parse(platform.faults.inForce);
        return { wake, idle: sleep };
      },
    });
  }
}

/** Deletes a folder with its content. No program may be using it. */
async function removeFolder(folder: string): Promise<void> {
  const remove = () => rm(folder, { recursive: true, force: true });
  await remove().catch(async (error: NodeJS.ErrnoException) => {
    if (error.code !== "EACCES") throw error;
    // Programs can write-protect their folders, as Go does with downloaded modules.
    await allowRemoval(folder);
    await remove();
  });
}

/** Ignores missing folders: a rejected `rm` goes on deleting others in the background. */
async function allowRemoval(folder: string): Promise<void> {
  await chmod(folder, 0o700).catch(ignoreCode("ENOENT"));
  const entries = await readdir(folder, { withFileTypes: true }).catch(ignoreCode("ENOENT"));
  for (const entry of entries ?? []) {
    if (entry.isDirectory()) await allowRemoval(join(folder, entry.name));
  }
}
