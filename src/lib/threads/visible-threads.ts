import type { ThreadFolder } from "@/lib/records/bot";
import { foldText } from "@/lib/text/fold-text";
import { threadTitle } from "@/lib/threads/thread-title";
import { isArchivedThread, type ThreadState, threadNeedsShowing } from "./thread-state";

/** How many threads a collapsed list shows. */
export const COLLAPSED_THREAD_COUNT = 6;

interface ListedThread extends ThreadState {
  readonly title: string;
  readonly projectId?: string;
}

export interface ThreadListView {
  readonly query?: string;
  /** The folders of the threads' owner. A search also matches threads by their folder's name. */
  readonly folders?: readonly ThreadFolder[];
  readonly showAll?: boolean;
}

/**
 * The threads to show in a list. A search covers all threads. A collapsed list shows the first few active threads, plus
 * any other that is open or needs attention.
 */
export function visibleThreads<Thread extends ListedThread>(
  threads: readonly Thread[],
  openThreadId: string | null,
  { query = "", folders = [], showAll = false }: ThreadListView = {},
): readonly Thread[] {
  const words = foldText(query.trim());
  if (words) return searchThreads(threads, words, folders);
  if (showAll) return threads;

  let open = 0;
  return threads.filter((thread) => {
    const isOver = thread.closedBy !== undefined || isArchivedThread(thread);
    if (!isOver) open += 1;
    return (!isOver && open <= COLLAPSED_THREAD_COUNT) || threadNeedsShowing(thread, openThreadId);
  });
}

function searchThreads<Thread extends ListedThread>(
  threads: readonly Thread[],
  words: string,
  folders: readonly ThreadFolder[],
): Thread[] {
  const found = new Set(folders.filter(({ name }) => foldText(name).includes(words)).map(({ id }) => id));
  return threads.filter(
    (thread) =>
      foldText(threadTitle(thread)).includes(words) || (thread.projectId !== undefined && found.has(thread.projectId)),
  );
}
