import { createStoredValue, parseStrings } from "@/lib/storage/stored-value";

/** The ids of the threads that the user has pinned to the top of their bots' lists on this device. */
export const pinnedThreads = createStoredValue("orvane-pinned-threads", parseStrings, []);

export function togglePinnedThread(threadId: string): void {
  const pinned = pinnedThreads.read();
  pinnedThreads.set(pinned.includes(threadId) ? pinned.filter((id) => id !== threadId) : [...pinned, threadId]);
}

export function unpinThread(threadId: string): void {
  if (pinnedThreads.read().includes(threadId)) togglePinnedThread(threadId);
}

/** Moves the pinned threads to the front. The order is otherwise preserved. */
export function pinnedFirst<Thread extends { readonly threadId: string }>(
  threads: readonly Thread[],
  pinned: readonly string[],
): readonly Thread[] {
  const isPinned = ({ threadId }: Thread) => pinned.includes(threadId);
  return [...threads.filter(isPinned), ...threads.filter((thread) => !isPinned(thread))];
}
