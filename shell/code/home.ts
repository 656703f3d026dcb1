import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { renameWithRetry } from "@shared/files/atomic-write";
import { findHolder } from "@shared/start/lock-file";

/**
 * The code application's home folder holds the projects and chats of one account, which `OWNER_FILE` names. The homes of
 * the other accounts of this computer are set aside beside it.
 */
const OWNER_FILE = "owner";

const STOP_TIMEOUT_MS = 15_000;
const POLL_INTERVAL_MS = 25;

/** Makes `home` the folder of this user. If they have never used Code, there is none afterwards. */
export async function switchCodeHome(home: string, userId: string): Promise<void> {
  const owner = ownerOf(home);
  if (owner === userId) return;
  const own = setAside(home, userId);
  // A home without an owner is from before homes had owners, or was created while nobody was known to be signed in.
  if (owner || (existsSync(home) && existsSync(own))) {
    await stopCodeDaemon(home);
    const aside = setAside(home, owner ?? `unclaimed-${Date.now()}`);
    mkdirSync(dirname(aside), { recursive: true, mode: 0o700 });
    await renameWithRetry(home, aside);
  }
  if (existsSync(home)) markCodeHome(home, userId);
  else if (existsSync(own)) await renameWithRetry(own, home);
}

/** Records the owner of the home folder. Call it before anything is written there. */
export function markCodeHome(home: string, userId: string): void {
  if (ownerOf(home)) return;
  mkdirSync(home, { recursive: true, mode: 0o700 });
  writeFileSync(join(home, OWNER_FILE), userId, { mode: 0o600 });
}

export async function isCodeDaemonRunning(home: string): Promise<boolean> {
  return (await findHolder(lockOf(home))) !== undefined;
}

/** Stops the daemon with its turns and their commands, also if an earlier run of the app has started it. */
export async function stopCodeDaemon(home: string): Promise<void> {
  const lock = lockOf(home);
  const daemon = await findHolder(lock);
  if (!daemon) return;
  process.kill(daemon.pid, "SIGTERM");
  for (const deadline = Date.now() + STOP_TIMEOUT_MS; await findHolder(lock); await sleep(POLL_INTERVAL_MS)) {
    if (Date.now() > deadline) process.kill(daemon.pid, "SIGKILL");
  }
}

function lockOf(home: string): string {
  return join(home, "daemon.json");
}

function ownerOf(home: string): string | undefined {
  try {
    return readFileSync(join(home, OWNER_FILE), "utf8") || undefined;
  } catch {
    return undefined;
  }
}

function setAside(home: string, userId: string): string {
  return join(`${home}-of-others`, userId);
}
