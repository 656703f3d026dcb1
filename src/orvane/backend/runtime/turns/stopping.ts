import { ignored } from "@shared/errors/ignored";
import type { LiveThread } from "../threads/live-threads";

/** Ids of the threads whose last turn was stopped by the user. The next send clears the flag. */
const stopped = new Set<string>();
/** Ids of the threads whose agents have not yet been told that the user stopped them. */
const unreported = new Set<string>();
/** The latest halt of each thread's work on the user's own computer, by thread id. */
const halts = new Map<string, Promise<void>>();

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

export function trackHalt(threadId: string, halt: Promise<void>): Promise<void> {
  halts.set(threadId, halt);
  return halt;
}

/**
 * Waits until the latest Stop has reached the user's own computer. A Stop that arrives after the start of a new run
 * would end that run.
 */
export async function waitForHalt(threadId: string): Promise<void> {
  await halts.get(threadId)?.catch(ignored("the stop reports it"));
}

/** Aborts the agent's current turn. Throws if the runtime rejects the request. */
export async function abortAgent({ handle }: LiveThread): Promise<void> {
  const { error } = await handle.abort();
  if (error) throw new Error(error.message);
}
