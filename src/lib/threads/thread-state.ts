import type { Task } from "@/lib/records/task";

type ThreadMarks = Pick<Task, "activity" | "busy" | "unread" | "archivedAt" | "closedBy" | "openedBy">;

/** The fields that determine a thread's position and visibility in lists. A room's threads have only some of them. */
export interface ThreadState extends Partial<ThreadMarks> {
  readonly threadId: string;
  /** Whether the thread has queued messages. The list adds this; it is not part of the thread record. */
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

export function threadNeedsAttention(thread: ThreadState): boolean {
  return isThreadWaiting(thread) || isThreadWorking(thread) || thread.queued === true || thread.unread === true;
}

/** Whether the thread stays visible in a collapsed list. */
export function threadNeedsShowing(thread: ThreadState, openThreadId: string | null): boolean {
  return thread.threadId === openThreadId || threadNeedsAttention(thread);
}
