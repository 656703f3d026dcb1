import { existsSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { join } from "node:path";
import { createTopLevelFolders } from "../files/folder-files";
import { startProgram } from "../programs/program";
import { SYSTEM_PATH, startIsolatedMachine } from "./isolated";
import type { Machine } from "./machine";
import { startSharedMachine } from "./shared";

/** The programs needed to create the sandbox, in order of use. */
const SANDBOX_PROGRAMS = ["unshare", "mount", "findmnt", "setpriv", "nsenter", "prlimit"];

export interface FoundMachine {
  readonly start: (folder: string) => Promise<Machine>;
  /** A notice for the user, set when this system cannot sandbox computers. */
  readonly notice?: string;
}

/**
 * Detects which kind of machine this system supports, by starting a trial machine in the writable `folder`.
 * `platformPort` is the port of the platform itself.
 */
export async function findMachine(folder: string, platformPort: number): Promise<FoundMachine> {
  if (process.platform === "linux" && (await canIsolate(folder))) return { start: startIsolatedMachine };
  const missing = process.platform === "linux" ? SANDBOX_PROGRAMS.filter((program) => !isInstalled(program)) : [];
  const reason =
    missing.length > 0
      ? `${missing.join(", ")} ${missing.length > 1 ? "are" : "is"} not installed`
      : "This system offers no namespaces";
  return {
    start: (folder) => startSharedMachine(folder, platformPort),
    notice:
      `${reason}, so the bots' commands run beside your own programs: in their folders, but not under the name ` +
      "/workspace, and two of them cannot use the same port.",
  };
}

function isInstalled(program: string): boolean {
  return SYSTEM_PATH.split(":").some((folder) => existsSync(join(folder, program)));
}

async function canIsolate(folder: string): Promise<boolean> {
  const trial = await mkdtemp(join(folder, "trial-"));
  createTopLevelFolders(trial);
  try {
    const machine = await startIsolatedMachine(trial);
    const program = startProgram(machine, ["true"], "/workspace");
    await program.ended;
    await machine.stop();
    return program.end?.exitCode === 0;
  } catch {
    return false;
  } finally {
    await rm(trial, { recursive: true, force: true });
  }
}
