import type { ThreadFolder } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";
import { isArchivedThread, threadNeedsAttention } from "@/lib/threads/thread-state";

export interface FolderThreads {
  readonly folder: ThreadFolder;
  readonly threads: readonly Task[];
}

/**
 * Returns the threads, latest activity first. As in the sidebar, archived threads are included only in a search, or
 * while they need attention.
 */
export function phoneThreads(tasks: readonly Task[], isSearching = false): readonly Task[] {
  const now = Date.now();
  const activityAt = ({ busy, updatedAt, createdAt }: Task) => (busy ? now : updatedAt || createdAt);
  return tasks
    .filter((task) => isSearching || !isArchivedThread(task) || threadNeedsAttention(task))
    .toSorted((one, other) => activityAt(other) - activityAt(one));
}

/** Groups threads by folder, in the folders' order. Threads without a folder, or whose folder is gone, are loose. */
export function splitThreadsByFolder(
  threads: readonly Task[],
  folders: readonly ThreadFolder[],
): { readonly loose: readonly Task[]; readonly inFolders: readonly FolderThreads[] } {
  const folderExists = (threadFolder: string | undefined) => folders.some(({ id }) => id === threadFolder);
  return {
    loose: threads.filter(({ projectId }) => !folderExists(projectId)),
    inFolders: folders
      .map((folder) => ({ folder, threads: threads.filter(({ projectId }) => projectId === folder.id) }))
      .filter((group) => group.threads.length > 0),
  };
}
