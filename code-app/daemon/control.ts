import { homedir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { findHolder } from "@shared/start/lock-file";
import { z } from "zod";

/** Other processes find the daemon through the lock file in its home folder, which only the user can read. */

const POLL_INTERVAL_MS = 50;

const announcement = z.object({ credential: z.string(), version: z.string() });

export interface FoundDaemon extends Partial<z.infer<typeof announcement>> {
  /** "host:port"; undefined while the daemon is starting. */
  readonly listen: string | undefined;
}

export function resolveHavrelHome(env = process.env): string {
  return env.HAVREL_HOME || join(homedir(), ".orvane-code");
}

export function lockFileOf(home: string): string {
  return join(home, "daemon.json");
}

export async function findDaemon(home: string): Promise<FoundDaemon | undefined> {
  const holder = await findHolder(lockFileOf(home));
  if (!holder) return undefined;
  return {
    listen: holder.address ? new URL(holder.address).host : undefined,
    ...announcement.safeParse(holder.about).data,
  };
}

/** Resolves to the daemon's listen address. */
export async function waitForDaemonReady(home: string, { timeoutMs }: { readonly timeoutMs: number }): Promise<string> {
  for (const deadline = Date.now() + timeoutMs; Date.now() < deadline; await sleep(POLL_INTERVAL_MS)) {
    const listen = (await findDaemon(home))?.listen;
    if (listen) return listen;
  }
  throw new Error("Orvane Code's daemon did not start in time");
}

/** Returns the daemon's credential, or null if the address is not that of this home folder's daemon. */
export async function readLocalCredentialForTarget(home: string, listen: string): Promise<string | null> {
  const daemon = await findDaemon(home);
  return (daemon?.listen === listen && daemon.credential) || null;
}
