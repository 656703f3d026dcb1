import { translate } from "@/lib/language/translate";
import type { Task } from "@/lib/records/task";
import { isArchivedThread, isThreadWaiting, isThreadWorking, type ThreadState } from "@/lib/threads/thread-state";
import { threadTitle } from "@/lib/threads/thread-title";

/** The fields of a bot's or group chat's thread that its row needs. */
export interface ListedThread
  extends ThreadState,
    Pick<Task, "title">,
    Partial<Pick<Task, "projectId" | "execution" | "ownership" | "sharedBy" | "automatedBy">> {}

/** Whether a thread is archived, or closed with nothing waiting, working or queued. */
export function isInactive(thread: ThreadState): boolean {
  return isArchivedThread(thread) || isClosedAndIdle(thread);
}

function isClosedAndIdle(thread: ThreadState): boolean {
  return thread.closedBy !== undefined && threadStatusText(thread) === undefined;
}

function threadStatusText(thread: ThreadState): string | undefined {
  if (isThreadWaiting(thread)) return translate("task.waiting");
  if (isThreadWorking(thread)) return translate("chat.activity.working");
  return thread.queued ? translate("task.queued") : undefined;
}

export function tooltipOf(thread: ListedThread): string {
  return [
    threadTitle(thread),
    threadStatusText(thread),
    isClosedAndIdle(thread) && translate("task.closed"),
    isArchivedThread(thread) && translate("task.archived"),
    thread.unread && translate("task.unread"),
  ]
    .filter(Boolean)
    .join(" · ");
}
