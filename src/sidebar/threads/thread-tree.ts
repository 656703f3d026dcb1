import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { QueuedMessages } from "@/lib/records/frame";
import { botThreads, hasQueuedMessages, type ThreadEntry } from "@/lib/threads/thread-entries";
import { orderThreads } from "@/lib/threads/thread-order";
import { scopeThreads, type ThreadScope } from "@/lib/threads/thread-scope";
import { isArchivedThread } from "@/lib/threads/thread-state";
import { USUALLY_SHOWN, visibleThreads } from "@/lib/threads/visible-threads";

/** A bot's threads as they stand below it. */
export interface ThreadTree {
  /** Outside the scope, and yet open or waiting for the person. */
  readonly openNow: readonly ThreadEntry[];
  readonly folders: readonly FolderBranch[];
  /** In no folder. */
  readonly loose: readonly ThreadEntry[];
  /** Archived threads that are folded away. */
  readonly archived: readonly ThreadEntry[];
  /** How many threads the scope or the search lets through, and whether some of them wait for "Show all". */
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

/**
 * A search looks through all threads. Each folder is shortened by itself, and so is what is in none: a search for one
 * letter finds nearly everything.
 */
export function threadTree(
  bot: Bot,
  pendingQueued: QueuedMessages,
  { scope, query, showAll, isSelected }: TreeView,
): ThreadTree {
  const { threadId: openThreadId, projects } = bot;
  const threads = botThreads(bot).map((task) => ({ ...task, queued: hasQueuedMessages(task.threadId, pendingQueued) }));
  const scoped = scopeThreads(threads, query ? "all" : scope, isSelected ? openThreadId : null);
  const found = query ? visibleThreads(threads, openThreadId, { query, folders: projects }) : scoped.inScope;
  const shorten = (list: readonly ThreadEntry[]) => {
    if (query) return showAll ? list : list.slice(0, USUALLY_SHOWN);
    return orderThreads(visibleThreads(list, openThreadId, { showAll }), openThreadId);
  };

  const folders = projects
    .map((folder) => {
      const filed = found.filter(({ projectId }) => projectId === folder.id);
      return { folder, threads: filed, shown: shorten(filed) };
    })
    .filter(({ folder, threads: filed }) => {
      if (filed.length > 0) return true;
      return query ? folder.name.toLowerCase().includes(query) : scope === "all";
    });
  const folderIds = new Set(projects.map(({ id }) => id));
  const loose = shorten(found.filter(({ projectId }) => !folderIds.has(projectId ?? "")));

  const shown = new Set([...folders.flatMap((branch) => branch.shown), ...loose]);
  const hidden = found.filter((thread) => !shown.has(thread));
  const isFoldedAway = (thread: ThreadEntry) => !query && isArchivedThread(thread);
  return {
    openNow: scoped.openNow,
    folders,
    loose,
    archived: hidden.filter(isFoldedAway),
    count: found.length,
    isShortened: hidden.some((thread) => !isFoldedAway(thread)),
  };
}
