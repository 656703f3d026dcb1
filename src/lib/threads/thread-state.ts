import type { Task } from "@/lib/records/task";

type ThreadMarks = Pick<Task, "activity" | "busy" | "unread" | "archivedAt" | "closedBy" | "openedBy">;

/** What the rules about lists of threads read. A room's threads carry only part of it. */
export interface ThreadState extends Partial<ThreadMarks> {
  readonly threadId: string;
  /** Messages of the person wait for the thread; known to the list, not to the record. */
  readonly queued?: boolean;
}

export function isThreadWaiting(thread: ThreadState): boolean {
  return thread.activity === "waiting-on-you";
}

export function isThreadWorking(thread: ThreadState): boolean {
  return thread.activity === "working" || thread.busy === true;
}

export function isArchivedThread(thread: ThreadState): boolean {
  return thread.archivedAt !== undefined;
}

/** Whether something about the thread wants to be seen. */
export function threadNeedsAttention(thread: ThreadState): boolean {
  return isThreadWaiting(thread) || isThreadWorking(thread) || thread.queued === true || thread.unread === true;
}

/** Whether a shortened list still shows the thread. */
export function threadStaysVisible(thread: ThreadState, openThreadId: string | null): boolean {
  return thread.threadId === openThreadId || threadNeedsAttention(thread);
}
