import { Monitor, Pin, PinOff, Trash2 } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { haptic } from "@/lib/phone/haptic";
import type { ThreadPreview } from "@/lib/phone/thread-previews";
import type { ComputerExecution } from "@/lib/records/computer";
import type { Task } from "@/lib/records/task";
import { isThreadWaiting } from "@/lib/threads/thread-state";
import { threadTitle } from "@/lib/threads/thread-title";
import { shortTimeLabel } from "@/lib/time/recency";
import { isStopText } from "@/lib/turn-errors/error-row";
import { ThreadScopeBadge } from "@/threads";
import { PulseDots, useLongPress } from "@/ui";
import { classNames } from "@/ui/class-names";
import { PRESSABLE_ROW, RowButton } from "../lists/row-button";
import { SwipeActionButton, SwipeRow } from "../lists/swipe-row";

export interface ThreadRowActions {
  readonly open: (task: Task) => void;
  readonly openMenu: (task: Task) => void;
  readonly togglePin: (threadId: string) => void;
  readonly askToDelete: (task: Task) => void;
}

export interface PhoneThreadRowProps {
  readonly task: Task;
  readonly preview: ThreadPreview | undefined;
  readonly isCurrent: boolean;
  readonly isPinned: boolean;
  /** Whether the user's own computer, on which the thread runs, is online; undefined if unknown. */
  readonly isOnline: boolean | undefined;
  readonly actions: ThreadRowActions;
}

/** A thread of a bot. A swipe reveals its main actions, and a long press opens the menu. */
export const PhoneThreadRow = memo(function PhoneThreadRow(props: PhoneThreadRowProps) {
  const { task, isCurrent, isPinned, actions } = props;
  const { threadId, updatedAt, createdAt, unread = false } = task;
  const press = useLongPress(() => {
    haptic("medium");
    actions.openMenu(task);
  });
  return (
    <li className="[contain-intrinsic-height:auto_4.25rem] [content-visibility:auto]">
      <SwipeRow
        actions={
          <>
            <SwipeActionButton
              icon={isPinned ? <PinOff /> : <Pin />}
              label={translate(isPinned ? "phone.unpin" : "phone.pin")}
              onClick={() => actions.togglePin(threadId)}
            />
            <SwipeActionButton
              tone="danger"
              icon={<Trash2 />}
              label={translate("phone.delete")}
              onClick={() => actions.askToDelete(task)}
            />
          </>
        }
      >
        <div className={classNames("flex min-h-17 flex-col justify-center gap-0.5 px-5 py-2", PRESSABLE_ROW)}>
          <div className="flex items-center gap-1.5">
            {task.computerStatus === "running" && (
              <i
                role="img"
                aria-label={translate("phone.online")}
                className="size-2 flex-none rounded-full bg-success"
              />
            )}
            {isPinned && (
              <Pin
                role="img"
                aria-label={translate("phone.pinned")}
                className="size-3.5! rotate-45 text-ink-tertiary"
              />
            )}
            <RowButton
              aria-current={isCurrent || undefined}
              className={classNames("text-lg", unread ? "font-semibold" : "font-medium")}
              {...press.handlers}
              onClick={() => {
                if (!press.consumedClick()) actions.open(task);
              }}
            >
              {threadTitle(task)}
            </RowButton>
            <ThreadScopeBadge {...task} />
            <time
              className={classNames(
                "ms-auto flex-none pl-2 text-xs",
                unread ? "text-accent-text" : "text-ink-secondary",
              )}
            >
              {shortTimeLabel(updatedAt || createdAt)}
            </time>
          </div>
          <div className="flex items-center gap-1.5 text-ink-secondary text-sm empty:hidden">
            <SecondLine {...props} />
            {unread && (
              <i
                role="img"
                aria-label={translate("task.unread")}
                className="ms-auto size-2 flex-none rounded-full bg-accent"
              />
            )}
          </div>
        </div>
      </SwipeRow>
    </li>
  );
});

function SecondLine({ task, preview, isCurrent, isOnline }: PhoneThreadRowProps) {
  return (
    <>
      {task.execution && <ComputerBadge execution={task.execution} isOnline={isOnline} />}
      <ThreadActivity task={task} preview={preview} isCurrent={isCurrent} />
    </>
  );
}

/** What the thread is doing or, at rest, its last message. */
function ThreadActivity({ task, preview, isCurrent }: Pick<PhoneThreadRowProps, "task" | "preview" | "isCurrent">) {
  if (isThreadWaiting(task)) {
    return <span className="truncate text-warning">{translate("sidebar.preview.waiting")}</span>;
  }
  if (task.busy) {
    return (
      <span className="flex items-center gap-1.5 text-accent-text">
        <PulseDots />
        {translate("phone.working")}
      </span>
    );
  }
  // If the thread was continued on another device, its last message is not known here.
  if (!preview || preview.at < task.updatedAt) return isCurrent && translate("phone.current");
  return (
    <span className="truncate">
      {preview.role === "user" && `${translate("phone.youSaid")} `}
      {preview.role === "bot" && isStopText(preview.text) ? translate("chatView.stopped") : preview.text}
    </span>
  );
}

interface ComputerBadgeProps {
  readonly execution: ComputerExecution;
  readonly isOnline: boolean | undefined;
}

/** The user's own computer that a thread runs on. */
function ComputerBadge({ execution, isOnline }: ComputerBadgeProps) {
  const state = isOnline === undefined ? undefined : translate(isOnline ? "phone.pc.online" : "phone.pc.offline");
  return (
    <span
      className={classNames(
        "inset-ring inset-ring-hairline flex min-w-0 max-w-1/2 flex-none items-center gap-1 rounded-full px-1.5 text-2xs",
        isOnline && "text-success",
      )}
    >
      <Monitor className="size-3!" />
      <span className="truncate">
        {[execution.deviceName || translate("phone.pc.computer"), state].filter(Boolean).join(" · ")}
      </span>
    </span>
  );
}
