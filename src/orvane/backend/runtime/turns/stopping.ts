import type { LiveThread } from "../threads/live-threads";

/** Threads whose last turn the person has stopped, until the next message goes out. */
const stopped = new Set<string>();

export function markStoppedByUser(threadId: string): void {
  stopped.add(threadId);
}

/** Answers whether the person stopped the thread's last turn, and forgets it. */
export function takeStoppedByUser(threadId: string): boolean {
  return stopped.delete(threadId);
}

export function wasStoppedByUser(threadId: string): boolean {
  return stopped.has(threadId);
}

/** Makes the agent stop what it does. Fails with the reason when it would not. */
export async function abortAgent({ handle }: LiveThread): Promise<void> {
  const { error } = await handle.abort();
  if (error) throw new Error(error.message);
}
