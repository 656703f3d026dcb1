import type { ThreadFolder } from "@/lib/records/bot";
import { isArchivedThread, type ThreadState, threadStaysVisible } from "./thread-state";

/** How many threads a list shows before it is asked for all. */
export const USUALLY_SHOWN = 6;

interface ListedThread extends ThreadState {
  readonly title: string;
  readonly projectId?: string;
}

export interface ThreadListView {
  readonly query?: string;
  /** The owner's folders: a search finds the threads of a folder by its name. */
  readonly folders?: readonly ThreadFolder[];
  readonly showAll?: boolean;
}

/**
 * The threads that a list shows. A search looks at all of them; otherwise the first few open ones stay, and later,
 * closed or archived ones only while something about them wants to be seen.
 */
export function visibleThreads<Thread extends ListedThread>(
  threads: readonly Thread[],
  openThreadId: string | null,
  { query = "", folders = [], showAll = false }: ThreadListView = {},
): readonly Thread[] {
  const words = query.trim().toLowerCase();
  if (words) return searchThreads(threads, words, folders);
  if (showAll) return threads;

  let open = 0;
  return threads.filter((thread) => {
    const isOver = thread.closedBy !== undefined || isArchivedThread(thread);
    if (!isOver) open += 1;
    return (!isOver && open <= USUALLY_SHOWN) || threadStaysVisible(thread, openThreadId);
  });
}

function searchThreads<Thread extends ListedThread>(
  threads: readonly Thread[],
  words: string,
  folders: readonly ThreadFolder[],
): Thread[] {
  const found = new Set(folders.filter(({ name }) => name.toLowerCase().includes(words)).map(({ id }) => id));
  return threads.filter(
    ({ title, projectId }) => title.toLowerCase().includes(words) || (projectId !== undefined && found.has(projectId)),
  );
}
