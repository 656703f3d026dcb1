import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { QueuedMessages } from "@/lib/records/frame";
import { botThreads, hasQueuedMessages, type ThreadEntry } from "@/lib/threads/thread-entries";
import { orderThreads } from "@/lib/threads/thread-order";
import { scopeThreads, type ThreadScope } from "@/lib/threads/thread-scope";
import { isArchivedThread } from "@/lib/threads/thread-state";
import { visibleThreads } from "@/lib/threads/visible-threads";

/** A bot's threads as they stand below it. */
export interface ThreadTree {
  /** Outside the scope, and yet open or waiting for the person. */
  readonly openNow: readonly ThreadEntry[];
  readonly folders: readonly FolderBranch[];
  /** In no folder. */
  readonly loose: readonly ThreadEntry[];
  /** Archived threads that are folded away. */
  readonly archived: readonly ThreadEntry[];
  /** How many threads the scope lets through, and whether some of them wait for "Show all". */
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
  /** The bot is the chosen one, so that its current thread is open. */
  readonly isSelected: boolean;
}

/** A search looks through all threads. Otherwise each folder is shortened by itself, and so is what is in none. */
export function threadTree(
  bot: Bot,
  pendingQueued: QueuedMessages,
  { scope, query, showAll, isSelected }: TreeView,
): ThreadTree {
  const folderIds = new Set(bot.projects.map(({ id }) => id));
  const threads = botThreads(bot).map((task) => ({ ...task, queued: hasQueuedMessages(task.threadId, pendingQueued) }));
  const { inScope, openNow } = scopeThreads(threads, query ? "all" : scope, isSelected ? bot.threadId : null);
  const shorten = (list: readonly ThreadEntry[]) =>
    query
      ? visibleThreads(list, bot.threadId, { query, folders: bot.projects })
      : orderThreads(visibleThreads(list, bot.threadId, { showAll }), bot.threadId);

  const folders = bot.projects
    .map((folder) => {
      const filed = inScope.filter(({ projectId }) => projectId === folder.id);
      return { folder, threads: filed, shown: shorten(filed) };
    })
    .filter(({ folder, threads: filed, shown }) => {
      if (query) return shown.length > 0 || folder.name.toLowerCase().includes(query);
      return scope === "all" || filed.length > 0;
    });
  const loose = shorten(inScope.filter(({ projectId }) => !folderIds.has(projectId ?? "")));

  const shown = new Set([...folders.flatMap((branch) => branch.shown), ...loose]);
  const hidden = query ? [] : inScope.filter((thread) => !shown.has(thread));
  return {
    openNow,
    folders,
    loose,
    archived: hidden.filter(isArchivedThread),
    count: inScope.length,
    isShortened: hidden.some((thread) => !isArchivedThread(thread)),
  };
}
