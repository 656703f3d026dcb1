import { CircleDot, Hourglass, LoaderCircle, MessageCircleQuestionMark } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { isThreadWaiting, isThreadWorking, type ThreadState } from "@/lib/threads/thread-state";

/** The status text and icon of an active thread: waiting, working, queued or unread. */
export interface ThreadIndicator {
  readonly text: string;
  readonly icon: ReactNode;
  readonly isWaiting: boolean;
}

export function threadIndicator(thread: ThreadState, iconClassName = "size-3"): ThreadIndicator {
  if (isThreadWaiting(thread)) {
    const icon = <MessageCircleQuestionMark className={`${iconClassName} text-warning`} />;
    return { text: translate("task.waiting"), icon, isWaiting: true };
  }
  if (isThreadWorking(thread)) {
    const icon = <LoaderCircle className={`${iconClassName} animate-spin text-success`} />;
    return { text: translate("chat.activity.working"), icon, isWaiting: false };
  }
  if (thread.queued) {
    return { text: translate("task.queued"), icon: <Hourglass className={iconClassName} />, isWaiting: false };
  }
  const icon = <CircleDot className={`${iconClassName} text-accent-text`} />;
  return { text: translate("task.unread"), icon, isWaiting: false };
}

/** Whether a thread is unread in addition to another status, and so needs a separate unread dot. */
export function isAlsoUnread({ unread, ...others }: ThreadState): boolean {
  return unread === true && (isThreadWaiting(others) || isThreadWorking(others) || others.queued === true);
}
