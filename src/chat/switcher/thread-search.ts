import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";
import { foldText } from "@/lib/text/fold-text";
import { threadTitle } from "@/lib/threads/thread-title";

/** A thread of a bot or of a group. */
export type SwitcherThread = Pick<Task, "threadId" | "title" | "createdAt"> & Partial<Task>;

export interface FolderGroup {
  /** Undefined for the threads that are in no folder. */
  readonly folder?: ThreadFolder;
  readonly name: string;
  readonly threads: readonly SwitcherThread[];
}

/** Titles that start with the query come before those that only contain it. */
function searchThreadsByTitle(threads: readonly SwitcherThread[], query: string): readonly SwitcherThread[] {
  const wanted = foldText(query.trim());
  if (!wanted) return threads;
  const starting: SwitcherThread[] = [];
  const containing: SwitcherThread[] = [];
  for (const thread of threads) {
    const position = foldText(threadTitle(thread)).indexOf(wanted);
    if (position >= 0) (position === 0 ? starting : containing).push(thread);
  }
  return starting.concat(containing);
}

/** The matching threads by folder, without empty groups. A folder whose name matches keeps all its threads. */
export function threadsByFolder(
  threads: readonly SwitcherThread[],
  folders: readonly ThreadFolder[],
  query: string,
): readonly FolderGroup[] {
  const wanted = foldText(query.trim());
  const members = new Map<string | undefined, SwitcherThread[]>(folders.map(({ id }) => [id, []]));
  const unfiled: SwitcherThread[] = [];
  for (const thread of threads) (members.get(thread.projectId) ?? unfiled).push(thread);
  const groups: FolderGroup[] = [
    ...folders.map((folder) => ({ folder, name: folder.name, threads: members.get(folder.id) ?? [] })),
    { name: translate("folder.none"), threads: unfiled },
  ];
  // Without folders no name is shown, so it must not match either.
  const matchesName = ({ name }: FolderGroup) => folders.length > 0 && foldText(name).includes(wanted);
  return groups
    .map((group) => (matchesName(group) ? group : { ...group, threads: searchThreadsByTitle(group.threads, query) }))
    .filter((group) => group.threads.length > 0);
}

/** The first `count` threads of all groups together, still grouped. */
export function firstThreads(groups: readonly FolderGroup[], count: number): readonly FolderGroup[] {
  let left = count;
  return groups.flatMap((group) => {
    const threads = group.threads.slice(0, left);
    left -= threads.length;
    return threads.length > 0 ? { ...group, threads } : [];
  });
}
