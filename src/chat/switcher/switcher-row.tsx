import { Check, FolderInput, Pencil, Trash2 } from "lucide-react";
import { type MouseEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { isThreadWaiting } from "@/lib/threads/thread-state";
import { threadStatusText } from "@/lib/threads/thread-status";
import { threadTitle } from "@/lib/threads/thread-title";
import { shortTimeLabel } from "@/lib/time/recency";
import { IconButton, NameEditor } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { SwitcherThread } from "./thread-search";
import { tokenUsage } from "./token-usage";

const MAX_TITLE_LENGTH = 80;

interface SwitcherRowProps {
  readonly thread: SwitcherThread;
  readonly isOpen: boolean;
  readonly canDelete: boolean;
  /** The folders that the thread can move to. */
  readonly folders: readonly ThreadFolder[];
  readonly folderId: string | undefined;
  readonly onSwitch: () => void;
  /** Called when the user starts to edit the row, which must cancel a pending close. */
  readonly onKeepOpen: () => void;
  readonly onRename: (title: string) => void;
  readonly onMove: (folderId: string | null) => void;
  readonly onDelete: () => void;
}

export function SwitcherRow(props: SwitcherRowProps) {
  const { thread, isOpen, canDelete, folders, onSwitch, onKeepOpen, onRename, onDelete } = props;
  const { title } = thread;
  const [isRenaming, setRenaming] = useState(false);
  const titleButton = useRef<HTMLButtonElement>(null);

  function startRename(event: MouseEvent) {
    event.preventDefault();
    onKeepOpen();
    setRenaming(true);
  }
  function finishRename(newTitle: string | undefined, hadFocus: boolean) {
    if (newTitle !== undefined) onRename(newTitle);
    if (!hadFocus) return setRenaming(false);
    flushSync(() => setRenaming(false));
    titleButton.current?.focus();
  }

  const mark = <Check className={classNames("text-accent-text", !isOpen && "invisible")} />;
  return (
    <div className="group flex min-h-11 items-center rounded-sm pr-1 transition-colors focus-within:bg-raised hover:bg-raised">
      {isRenaming ? (
        <div className="flex min-w-0 flex-1 items-center gap-2.25 pl-2 *:last:flex-1">
          {mark}
          <NameEditor
            value={title}
            labels={{ field: translate("task.renameAria") }}
            maxLength={MAX_TITLE_LENGTH}
            className="flex-1"
            onFinish={finishRename}
          />
        </div>
      ) : (
        <button
          ref={titleButton}
          type="button"
          data-thread-title
          aria-current={isOpen || undefined}
          title={translate("task.renameHint")}
          className="-outline-offset-2 flex min-w-0 flex-1 items-center gap-2.25 self-stretch rounded-sm px-2 py-1 text-start"
          onClick={({ detail: clickCount }) => clickCount < 2 && onSwitch()}
          onDoubleClick={startRename}
          onContextMenu={startRename}
        >
          {mark}
          <span className="min-w-0 flex-1">
            <span dir="auto" className={classNames("block truncate text-left", isOpen && "font-medium")}>
              {threadTitle(thread)}
            </span>
            <StatusLine thread={thread} />
          </span>
        </button>
      )}
      <div className="flex flex-none opacity-0 transition-opacity group-focus-within:opacity-100 group-hover:opacity-100 pointer-coarse:opacity-100">
        {!isRenaming && (
          <IconButton
            icon={<Pencil className="size-3.5" />}
            label={translate("task.renameNamed", { title: threadTitle(thread) })}
            hint={translate("task.renameTitle")}
            onClick={startRename}
          />
        )}
        {folders.length > 0 && <FolderSelect {...props} />}
        <IconButton
          icon={<Trash2 className="size-3.5" />}
          label={translate("task.deleteAria")}
          hint={translate("task.deleteTitle")}
          disabled={!canDelete}
          onClick={onDelete}
        />
      </div>
    </div>
  );
}

function StatusLine({ thread }: { readonly thread: SwitcherThread }) {
  const activity = activityText(thread);
  const usage = tokenUsage(thread.usage);
  const status = threadStatusText(thread);
  return (
    <span className="block truncate text-ink-secondary text-sm">
      {activity && <span className="font-medium text-ink">{activity} · </span>}
      {shortTimeLabel(thread.createdAt)}
      {usage && (
        <span
          title={`${translate("chat.usage.in", { tokens: usage.input })} · ${translate("chat.usage.out", { tokens: usage.output })}`}
        >
          {` · ${usage.label}`}
        </span>
      )}
      {status && ` · ${status}`}
    </span>
  );
}

function activityText(thread: SwitcherThread): string | undefined {
  if (isThreadWaiting(thread)) return translate("task.waiting");
  if (thread.busy) return translate("chat.activity.working");
  return thread.unread ? translate("task.unread") : undefined;
}

/** A native select, laid invisibly over an icon. */
function FolderSelect({ thread, folders, folderId = "", onKeepOpen, onMove }: SwitcherRowProps) {
  return (
    <span className="relative grid size-control place-items-center rounded-sm text-ink-secondary outline-focus hover:text-ink has-focus-visible:outline-2">
      <FolderInput className="size-3.5" />
      <select
        aria-label={translate("folder.moveNamed", { title: threadTitle(thread) })}
        title={translate("folder.move")}
        value={folderId}
        className="absolute inset-0 size-full bg-card text-ink opacity-0"
        onFocus={onKeepOpen}
        onChange={({ target }) => {
          onKeepOpen();
          onMove(target.value || null);
        }}
      >
        <option value="">{translate("folder.none")}</option>
        {folders.map(({ id, name, emoji }) => (
          <option key={id} value={id}>
            {emoji ? `${emoji} ${name}` : name}
          </option>
        ))}
      </select>
    </span>
  );
}
