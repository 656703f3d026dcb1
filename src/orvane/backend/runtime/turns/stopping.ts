import type { LiveThread } from "../threads/live-threads";

/** Ids of the threads whose last turn was stopped by the user. The next send clears the flag. */
const stopped = new Set<string>();
/** Ids of the threads whose agents have not yet been told that the user stopped them. */
const unreported = new Set<string>();

export function markStoppedByUser(threadId: string): void {
  stopped.add(threadId);
  unreported.add(threadId);
}

/**
 * Returns whether the agent must still be told that the user stopped it, and clears this flag. Sending a message does
 * not clear it.
 */
export function takeUnreportedStop(threadId: string): boolean {
  return unreported.delete(threadId);
}

/** Returns whether the user stopped the thread's last turn, and clears this flag. */
export function takeStoppedByUser(threadId: string): boolean {
  return stopped.delete(threadId);
}

export function wasStoppedByUser(threadId: string): boolean {
  return stopped.has(threadId);
}

/** Aborts the agent's current turn. Throws if the runtime rejects the request. */
export async function abortAgent({ handle }: LiveThread): Promise<void> {
  const { error } = await handle.abort();
  if (error) throw new Error(error.message);
}
