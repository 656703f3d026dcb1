import { Archive, ArchiveRestore, Folder, Link, Pencil, Trash2 } from "lucide-react";
import { OpenInCodeAppItem } from "@/code";
import { copyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { threadLinkUrl } from "@/lib/references/thread-links";
import { isArchivedThread, isThreadWorking } from "@/lib/threads/thread-state";
import { threadTitle } from "@/lib/threads/thread-title";
import { useAppStore } from "@/store";
import { FloatingMenu, MenuItem, MenuSection, MenuSeparator } from "@/ui";
import { FolderEmoji } from "@/ui/folder-emoji";
import { closeMenuBefore, type OpenMenu } from "@/ui/use-row-menu";
import type { ListedThread } from "./listed-thread";
import type { ThreadActions } from "./thread-actions";

export interface ThreadMenuProps extends OpenMenu {
  readonly thread: ListedThread;
  readonly ownerId: string;
  readonly folders: readonly ThreadFolder[];
  readonly actions: ThreadActions;
  readonly onRename: () => void;
  readonly onDelete: () => void;
}

/** A working thread cannot be archived or deleted. */
export function ThreadMenu({
  thread,
  ownerId,
  folders,
  actions: { archive, moveToFolder },
  onRename,
  onDelete,
  onClose,
  ...place
}: ThreadMenuProps) {
  const { threadId } = thread;
  const title = threadTitle(thread);
  const isWorking = isThreadWorking(thread);
  const isArchived = isArchivedThread(thread);
  const folder = folders.find(({ id }) => id === thread.projectId);
  const isBotThread = useAppStore(({ bots }) => bots.some(({ id }) => id === ownerId));
  const choose = closeMenuBefore(onClose);
  return (
    <FloatingMenu
      {...place}
      data-thread-overlay
      label={translate("task.actions", { title })}
      width={260}
      onClose={onClose}
      className="max-h-[min(72dvh,620px)]"
    >
      <MenuItem
        compact
        icon={<Link />}
        title={translate("task.copyLink")}
        onClick={choose(() => copyText(threadLinkUrl({ threadId, botId: ownerId })))}
      />
      {isBotThread && (
        <OpenInCodeAppItem botId={ownerId} threadId={threadId} execution={thread.execution} onChosen={onClose} />
      )}
      <MenuItem compact icon={<Pencil />} title={translate("task.renameAria")} onClick={choose(onRename)} />
      {archive && (
        <MenuItem
          compact
          icon={isArchived ? <ArchiveRestore /> : <Archive />}
          title={translate(isArchived ? "task.unarchive" : "task.archive")}
          disabled={isWorking}
          onClick={choose(() => archive(threadId, isArchived ? null : Date.now()))}
        />
      )}
      {moveToFolder && folders.length > 0 && (
        <MenuSection title={translate("folder.move")}>
          <MenuItem
            compact
            role="menuitemradio"
            icon={<Folder />}
            title={translate("folder.none")}
            selected={!folder}
            onClick={choose(() => moveToFolder(threadId, null))}
          />
          {folders.map(({ id, name, emoji }) => (
            <MenuItem
              key={id}
              compact
              role="menuitemradio"
              icon={<FolderEmoji emoji={emoji} size={16} />}
              title={name}
              selected={id === folder?.id}
              onClick={choose(() => moveToFolder(threadId, id))}
            />
          ))}
        </MenuSection>
      )}
      <MenuSeparator />
      <MenuItem
        compact
        danger
        icon={<Trash2 />}
        title={translate("task.deleteAria")}
        disabled={isWorking}
        onClick={choose(onDelete)}
      />
    </FloatingMenu>
  );
}
