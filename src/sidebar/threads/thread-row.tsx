import { Ellipsis } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import type { ThreadFolder } from "@/lib/records/bot";
import { isThreadWaiting, isThreadWorking, type ThreadState } from "@/lib/threads/thread-state";
import { threadStatusText } from "@/lib/threads/thread-status";
import { threadTitle } from "@/lib/threads/thread-title";
import { ThreadScopeBadge } from "@/threads";
import { IconButton, ModalShell, NameEditor, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useRowMenu } from "@/ui/use-row-menu";
import { RowMarks, RowTools, UnreadDot } from "../rows/row-tools";
import { onSecondClick } from "../rows/second-click";
import { isInactive, type ListedThread, tooltipOf } from "./listed-thread";
import type { ThreadActions } from "./thread-actions";
import { ThreadMenu } from "./thread-menu";
import { TreeItem } from "./tree-item";

const TITLE_LENGTH = 80;

export interface ThreadRowProps {
  readonly thread: ListedThread;
  /** The id of the bot or group chat that owns the thread. */
  readonly ownerId: string;
  /** Whether the thread is on screen. */
  readonly isCurrent: boolean;
  readonly isCompact: boolean;
  /** The owner's folders, offered as move targets. */
  readonly folders?: readonly ThreadFolder[];
  readonly actions: ThreadActions;
}

/** A thread's row, with its status, menu and inline rename. */
export const ThreadRow = memo(function ThreadRow({
  thread,
  ownerId,
  isCurrent,
  isCompact,
  folders = [],
  actions,
}: ThreadRowProps) {
  const [opened, setOpened] = useState<"rename" | "delete">();
  const close = () => setOpened(undefined);
  const menu = useRowMenu();
  const { threadId } = thread;
  const title = threadTitle(thread);
  const status = threadStatusText(thread);

  function finishRenaming(name: string | undefined) {
    close();
    if (name !== undefined) actions.rename(threadId, name);
  }
  function confirmDeletion() {
    close();
    // The thread may have started working while the dialog was open.
    if (!isThreadWorking(thread)) actions.remove(threadId);
  }

  if (opened === "rename") {
    return (
      <TreeItem
        joint={isCurrent ? "knot" : "branch"}
        data-sidebar-thread-row={threadId}
        className="grid h-control items-center pl-1"
      >
        <NameEditor
          value={title}
          labels={{ field: translate("task.renameAria") }}
          maxLength={TITLE_LENGTH}
          className="flex-1"
          onFinish={finishRenaming}
        />
      </TreeItem>
    );
  }
  return (
    <TreeItem
      joint={isCurrent ? "knot" : "branch"}
      data-sidebar-thread-row={threadId}
      className={isCompact ? "[--joint:0.75rem]" : undefined}
    >
      <div
        className={classNames(
          "group/row relative flex items-center rounded-sm pr-2 transition-colors",
          isCurrent ? "bg-raised" : "hover:bg-raised/60",
        )}
        {...menu.row}
      >
        <button
          type="button"
          aria-current={isCurrent || undefined}
          title={tooltipOf(thread)}
          className={classNames(
            "-outline-offset-2 flex min-w-0 flex-1 items-center gap-1.75 rounded-sm pl-2.5 text-start",
            isCompact ? "min-h-6" : "min-h-control",
            thread.unread ? "font-semibold" : isCurrent ? "font-medium" : "text-ink-secondary",
            isInactive(thread) && !isCurrent && "opacity-70",
          )}
          onClick={(event) => {
            actions.open(threadId);
            onSecondClick(event, () => setOpened("rename"));
          }}
        >
          <span className="min-w-0 flex-1">
            <span dir="auto" className="block truncate text-left">
              {title}
            </span>
            {status && <span className="block truncate font-normal text-ink-secondary text-xs">{status}</span>}
          </span>
          <ThreadScopeBadge {...thread} />
        </button>
        <RowMarks className="pl-1.75">
          <ThreadMark thread={thread} />
          {thread.unread && <UnreadDot label={translate("task.unread")} />}
        </RowMarks>
        <RowTools>
          <IconButton
            {...menu.button}
            icon={<Ellipsis />}
            label={translate("task.actions", { title })}
            className="size-6!"
          />
        </RowTools>
      </div>
      {menu.open && (
        <ThreadMenu
          {...menu.open}
          thread={thread}
          ownerId={ownerId}
          folders={folders}
          actions={actions}
          onRename={() => setOpened("rename")}
          onDelete={() => setOpened("delete")}
        />
      )}
      <ModalShell
        open={opened === "delete"}
        title={translate("task.deleteConfirm")}
        body={translate("task.deleteBody", { title })}
        confirmLabel={translate("task.deleteAria")}
        returnFocusRef={menu.button.ref}
        onCancel={close}
        onConfirm={confirmDeletion}
      />
    </TreeItem>
  );
});

function ThreadMark({ thread }: { readonly thread: ThreadState }) {
  if (isThreadWaiting(thread)) return <span className="text-warning text-xs">{translate("task.waiting")}</span>;
  if (isThreadWorking(thread)) return <Spinner label={translate("chat.activity.working")} className="size-3" />;
  if (thread.queued) return <span className="text-ink-secondary text-xs">{translate("task.queued")}</span>;
  return null;
}
