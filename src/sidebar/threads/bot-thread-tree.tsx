import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { QueuedMessages } from "@/lib/records/stream-frame";
import { botThreads, type ThreadEntry } from "@/lib/threads/thread-entries";
import {
  hasForeignThreads,
  readThreadScope,
  saveThreadScope,
  threadScopeEmptyText,
  unreadScopes,
} from "@/lib/threads/thread-scope";
import { unreadFolderThreads } from "@/lib/threads/unread-folder-threads";
import { useDerived } from "@/store/use-derived";
import { ThreadScopeControl } from "@/threads";
import { BotRoomsRow } from "../groups/bot-rooms-row";
import { useSidebar } from "../sidebar-context";
import { ArchivedThreads } from "./archived-threads";
import { NewThreadButton } from "./new-thread-button";
import { useBotThreadActions } from "./thread-actions";
import { ThreadFolders } from "./thread-folders";
import { ThreadRow } from "./thread-row";
import { type TreeView, threadTree } from "./thread-tree";
import { TreeButton, TreeHeading, TreeItem, TreeList } from "./tree-item";
import { useRevealThreadRow } from "./use-reveal-thread-row";

export interface BotThreadTreeProps {
  readonly botId: string;
  /** Whether this bot's chat is on screen. */
  readonly isSelected: boolean;
  readonly isCompact: boolean;
  /** The lower-cased search query; empty when not searching. */
  readonly query: string;
}

/** A bot's threads, grouped by folder, with a "New thread" button. */
export function BotThreadTree({ botId, isSelected, isCompact, query }: BotThreadTreeProps) {
  const [scope, setScope] = useState(() => readThreadScope(botId));
  const [showsAll, setShowsAll] = useState(false);
  const { newFolderId } = useSidebar();
  const view = { scope, query, showAll: showsAll, isSelected, newFolderId };
  const bot = useDerived(({ bots, pendingQueued }) => {
    const found = bots.find(({ id }) => id === botId);
    return found && selectTreeData(found, pendingQueued, view);
  });
  const actions = useBotThreadActions(botId);
  useRevealThreadRow(isSelected ? bot?.threadId : undefined);
  if (!bot) return null;

  const { name, threadId, projects, folder, unreadFolderIds, hasScopes, tree } = bot;
  const renderRow = (thread: ThreadEntry) => (
    <ThreadRow
      key={thread.threadId}
      thread={thread}
      ownerId={botId}
      isCurrent={isSelected && thread.threadId === threadId}
      isCompact={isCompact}
      folders={projects}
      actions={actions}
    />
  );
  return (
    <TreeList aria-label={translate("task.namedList", { name })} className="-mt-1 mb-1 ml-6.5 pt-0.5">
      {query === "" && <NewThreadButton botId={botId} folder={folder} />}
      {hasScopes && query === "" && (
        <TreeItem joint="none">
          <ThreadScopeControl
            scope={scope}
            unread={bot.unread}
            onChange={(chosen) => {
              setScope(chosen);
              saveThreadScope(botId, chosen);
            }}
          />
        </TreeItem>
      )}
      {tree.openNow.length > 0 && <TreeHeading>{translate("threadScope.openNow")}</TreeHeading>}
      {tree.openNow.map(renderRow)}
      {hasScopes && query === "" && tree.count === 0 && <TreeHeading>{threadScopeEmptyText(scope)}</TreeHeading>}
      <ThreadFolders
        botId={botId}
        folders={projects}
        branches={tree.folders}
        openFolderId={isSelected ? folder?.id : undefined}
        unreadFolderIds={unreadFolderIds}
        isSearching={query !== ""}
        renderRow={renderRow}
      />
      {tree.folders.length > 0 && tree.loose.length > 0 && <TreeHeading>{translate("task.list")}</TreeHeading>}
      {tree.loose.map(renderRow)}
      {tree.isShortened && (
        <TreeButton onClick={() => setShowsAll(true)}>{translate("task.showAll", { count: tree.count })}</TreeButton>
      )}
      <ArchivedThreads threads={tree.archived} renderRow={renderRow} />
      {query === "" && <BotRoomsRow botId={botId} />}
    </TreeList>
  );
}

function selectTreeData(bot: Bot, pendingQueued: QueuedMessages, view: TreeView) {
  const { name, threadId, projects } = bot;
  const hasScopes = hasForeignThreads(botThreads(bot));
  const tree = threadTree(bot, pendingQueued, hasScopes ? view : { ...view, scope: "all" });
  const unreadFolderIds = projects.map(({ id }) => id).filter((id) => unreadFolderThreads(bot, id).length > 0);
  const unread = unreadScopes(bot.tasks);
  return { name, threadId, projects, folder: currentFolder(bot), unreadFolderIds, hasScopes, unread, tree };
}

/** The folder of the bot's current thread. New threads are created in it. */
function currentFolder({ threadId, tasks, projects }: Bot): ThreadFolder | undefined {
  const folderId = tasks.find((task) => task.threadId === threadId)?.projectId;
  return projects.find(({ id }) => id === folderId);
}
