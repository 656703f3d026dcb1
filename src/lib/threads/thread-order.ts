import { isThreadWaiting, isThreadWorking, type ThreadState } from "./thread-state";

/** A sort key: lower is more urgent. */
export function threadUrgency(thread: ThreadState, openThreadId: string | null = null): number {
  if (isThreadWaiting(thread)) return 0;
  if (isThreadWorking(thread)) return 1;
  if (thread.queued) return 2;
  if (thread.unread) return 3;
  return thread.threadId === openThreadId ? 4 : 5;
}

/** Sorts threads by urgency. Equally urgent threads keep their order. */
export function orderThreads<Thread extends ThreadState>(
  threads: readonly Thread[],
  openThreadId: string | null = null,
): Thread[] {
  return threads.toSorted((one, other) => threadUrgency(one, openThreadId) - threadUrgency(other, openThreadId));
}
