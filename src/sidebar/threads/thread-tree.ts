import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { QueuedMessages } from "@/lib/records/stream-frame";
import { foldText } from "@/lib/text/fold-text";
import { botThreads, hasQueuedMessages, type ThreadEntry } from "@/lib/threads/thread-entries";
import { orderThreads } from "@/lib/threads/thread-order";
import { scopeThreads, type ThreadScope } from "@/lib/threads/thread-scope";
import { isArchivedThread } from "@/lib/threads/thread-state";
import { COLLAPSED_THREAD_COUNT, visibleThreads } from "@/lib/threads/visible-threads";

/** A bot's threads, grouped as the sidebar displays them. */
export interface ThreadTree {
  /** Threads outside the selected scope that are shown anyway, because they are open or waiting for the user. */
  readonly openNow: readonly ThreadEntry[];
  readonly folders: readonly FolderBranch[];
  /** Threads that are in no folder. */
  readonly loose: readonly ThreadEntry[];
  /** Threads for the collapsed "Archived" list. */
  readonly archived: readonly ThreadEntry[];
  /** How many threads match the scope or search. `isShortened` is true if some are hidden behind "Show all". */
  readonly count: number;
  readonly isShortened: boolean;
}

export interface FolderBranch {
  readonly folder: ThreadFolder;
  readonly threads: readonly ThreadEntry[];
  readonly shown: readonly ThreadEntry[];
}

export interface TreeView {
  readonly scope: ThreadScope;
  readonly query: string;
  readonly showAll: boolean;
  /** Whether the bot is selected, which means that its current thread is on screen. */
  readonly isSelected: boolean;
  /** A folder that is shown even if the search does not match it, because the user has just created it. */
  readonly newFolderId?: string | undefined;
}

/**
 * Builds a bot's thread tree. A search ignores the scope. Each folder and the unfiled list are truncated separately,
 * even in a search, because one letter matches nearly everything.
 */
export function threadTree(
  bot: Bot,
  pendingQueued: QueuedMessages,
  { scope, query, showAll, isSelected, newFolderId }: TreeView,
): ThreadTree {
  const { threadId: openThreadId, projects } = bot;
  const threads = botThreads(bot).map((task) => ({ ...task, queued: hasQueuedMessages(task.threadId, pendingQueued) }));
  const scoped = scopeThreads(threads, query ? "all" : scope, isSelected ? openThreadId : null);
  const found = query ? visibleThreads(threads, openThreadId, { query, folders: projects }) : scoped.inScope;
  const shorten = (list: readonly ThreadEntry[]) => {
    if (query) return showAll ? list : list.slice(0, COLLAPSED_THREAD_COUNT);
    return orderThreads(visibleThreads(list, openThreadId, { showAll }), openThreadId);
  };

  const folders = projects
    .map((folder) => {
      const filed = found.filter(({ projectId }) => projectId === folder.id);
      return { folder, threads: filed, shown: shorten(filed) };
    })
    .filter(({ folder, threads: filed }) => {
      if (filed.length > 0) return true;
      if (query) return folder.id === newFolderId || foldText(folder.name).includes(query);
      // Show an empty folder in every scope, so that the user can move threads into a new one.
      return scope === "all" || threads.every(({ projectId }) => projectId !== folder.id);
    });
  const folderIds = new Set(projects.map(({ id }) => id));
  const loose = shorten(found.filter(({ projectId }) => !folderIds.has(projectId ?? "")));

  const shown = new Set([...folders.flatMap((branch) => branch.shown), ...loose]);
  const hidden = found.filter((thread) => !shown.has(thread));
  const isInArchivedList = (thread: ThreadEntry) => !query && isArchivedThread(thread);
  return {
    openNow: scoped.openNow,
    folders,
    loose,
    archived: hidden.filter(isInArchivedList),
    count: found.length,
    isShortened: hidden.some((thread) => !isInArchivedList(thread)),
  };
}
