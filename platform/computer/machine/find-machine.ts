import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { OWN_FOLDERS } from "../files/paths";
import { startIsolatedMachine } from "./isolated";
import type { Machine } from "./machine";
import { startSharedMachine } from "./shared";

export interface FoundMachine {
  readonly start: (folder: string) => Promise<Machine>;
  /** One sentence for the person when computers are less than they could be. */
  readonly difference?: string;
}

/** Tries out, in a folder that it may write to, which kind of machine this system can run. */
export async function findMachine(folder: string): Promise<FoundMachine> {
  if (process.platform === "linux" && (await canIsolate(folder))) return { start: startIsolatedMachine };
  return {
    start: startSharedMachine,
    difference:
      "This system offers no namespaces, so the bots' commands run beside your own programs: in their folders, but " +
      "not under the name /workspace, and two of them cannot use the same port.",
  };
}

async function canIsolate(folder: string): Promise<boolean> {
  const trial = mkdtempSync(join(folder, "trial-"));
  for (const name of OWN_FOLDERS) mkdirSync(join(trial, name));
  try {
    const machine = await startIsolatedMachine(trial);
    const { file, args, cwd, env } = machine.launch(["true"], "/workspace", {});
    const [exitCode] = await once(spawn(file, args, { cwd, env, stdio: "ignore" }), "exit");
    await machine.stop();
    return exitCode === 0;
  } catch {
    return false;
  } finally {
    await rm(trial, { recursive: true, force: true });
  }
}
