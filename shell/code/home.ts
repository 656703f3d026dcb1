import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { renameWithRetry, writeFileAtomically } from "@shared/files/atomic-write";
import { findHolder, stopHolder } from "@shared/start/lock-file";

/**
 * The file in the code application's home folder that names the account it belongs to. The home folder holds the
 * projects and chats of one account; those of the computer's other accounts are moved to a folder beside it.
 */
const OWNER_FILE = "owner";

const STOP_TIMEOUT_MS = 15_000;

/**
 * Switches `home` to this user: moves the previous owner's folder aside and restores the user's own. If the user has
 * never used Code, `home` does not exist afterwards.
 */
export async function switchCodeHome(home: string, userId: string): Promise<void> {
  const owner = ownerOf(home);
  if (owner === userId) return;
  const own = otherUsersHomePath(home, userId);
  // A home folder without an owner was created by an older version or before anybody had signed in. Its projects go to
  // the current user, unless they have a folder already.
  if (owner || (existsSync(home) && existsSync(own))) {
    await stopCodeDaemon(home);
    const aside = otherUsersHomePath(home, owner ?? `unclaimed-${Date.now()}`);
    mkdirSync(dirname(aside), { recursive: true, mode: 0o700 });
    await renameWithRetry(home, aside);
  }
  if (existsSync(home)) recordCodeHomeOwner(home, userId);
  else if (existsSync(own)) await renameWithRetry(own, home);
}

/** Records the owner of the home folder. Call this before anything else is written there. */
export function recordCodeHomeOwner(home: string, userId: string): void {
  if (ownerOf(home)) return;
  mkdirSync(home, { recursive: true, mode: 0o700 });
  writeFileAtomically(join(home, OWNER_FILE), userId);
}

export async function isCodeDaemonRunning(home: string): Promise<boolean> {
  return (await findHolder(lockFilePath(home))) !== undefined;
}

/** Stops the daemon and everything it runs, also if an earlier run of the app started it. */
export function stopCodeDaemon(home: string): Promise<void> {
  return stopHolder(lockFilePath(home), STOP_TIMEOUT_MS);
}

function lockFilePath(home: string): string {
  return join(home, "daemon.json");
}

function ownerOf(home: string): string | undefined {
  try {
    return readFileSync(join(home, OWNER_FILE), "utf8") || undefined;
  } catch {
    return undefined;
  }
}

function otherUsersHomePath(home: string, userId: string): string {
  return join(`${home}-of-others`, userId);
}
