import { ChevronDown, ChevronRight, Ellipsis, Plus } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import type { ThreadEntry } from "@/lib/threads/thread-entries";
import { isThreadWaiting, isThreadWorking } from "@/lib/threads/thread-state";
import { IconButton, Spinner } from "@/ui";
import { FolderEmoji } from "@/ui/folder-emoji";
import { type OpenMenu, useRowMenu } from "@/ui/use-row-menu";
import { RowMarks, RowTools, UnreadDot } from "../rows/row-tools";
import { FolderMenu, type FolderMenuProps } from "./folder-menu";
import { TreeItem, TreeList } from "./tree-item";

export interface FolderBranchProps extends Omit<FolderMenuProps, keyof OpenMenu> {
  readonly folder: ThreadFolder;
  readonly threads: readonly ThreadEntry[];
  readonly isOpen: boolean;
  readonly onToggle: () => void;
  readonly onNewThread: () => void;
  /** Drag source and drop target props for reordering. */
  readonly rowProps: ComponentProps<"div">;
  readonly dropLine: ReactNode;
  /** The folder's thread rows. */
  readonly children: ReactNode;
}

/** A folder and its threads. While collapsed, it shows their most urgent status. */
export function FolderBranch({
  folder,
  threads,
  isOpen,
  onToggle,
  onNewThread,
  rowProps,
  dropLine,
  children,
  ...menuProps
}: FolderBranchProps) {
  const { id, name, emoji } = folder;
  const menu = useRowMenu();
  return (
    <TreeItem data-sidebar-project={id}>
      <div
        data-sidebar-folder-row={id}
        className="group/row relative flex h-control items-center rounded-sm pr-2 pl-1 text-ink-secondary transition-colors hover:bg-raised/60"
        {...rowProps}
        {...menu.row}
      >
        {dropLine}
        <button
          type="button"
          aria-expanded={isOpen}
          aria-label={translate(isOpen ? "task.collapseNamed" : "task.expandNamed", { name })}
          className="grid size-6 flex-none place-items-center rounded-xs text-ink-tertiary"
          onClick={onToggle}
        >
          {isOpen ? <ChevronDown className="size-3" /> : <ChevronRight className="size-3" />}
        </button>
        <button
          type="button"
          aria-label={translate("folder.iconNamed", { name })}
          title={translate("folder.iconNamed", { name })}
          className="grid size-6 flex-none place-items-center rounded-xs hover:bg-raised-hover"
          onClick={menuProps.onEdit}
        >
          <FolderEmoji emoji={emoji} />
        </button>
        <button
          type="button"
          data-sidebar-folder-label={id}
          title={name}
          tabIndex={-1}
          className="flex min-w-0 flex-1 items-center gap-1.5 px-1.5 text-start"
          onClick={onToggle}
        >
          <span dir="auto" className="truncate">
            {name}
          </span>
          <span className="fact">{threads.length}</span>
        </button>
        <RowMarks>{!isOpen && <FolderMark threads={threads} />}</RowMarks>
        <RowTools>
          <IconButton
            icon={<Plus />}
            label={translate("task.newIn", { name })}
            className="size-6!"
            onClick={onNewThread}
          />
          <IconButton
            {...menu.button}
            icon={<Ellipsis />}
            label={translate("folder.actions", { name })}
            className="size-6!"
          />
        </RowTools>
      </div>
      {menu.open && <FolderMenu {...menu.open} {...menuProps} folder={folder} />}
      {isOpen && (
        <TreeList aria-label={translate("task.namedList", { name })} className="ml-2.5">
          {children}
        </TreeList>
      )}
    </TreeItem>
  );
}

function FolderMark({ threads }: { readonly threads: readonly ThreadEntry[] }) {
  if (threads.some(isThreadWaiting)) return <span className="text-warning text-xs">{translate("task.waiting")}</span>;
  if (threads.some(isThreadWorking)) return <Spinner label={translate("chat.activity.working")} className="size-3" />;
  return threads.some(({ unread }) => unread) ? <UnreadDot label={translate("task.unreadMany")} /> : null;
}
