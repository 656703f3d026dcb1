import { translate } from "@/lib/language/translate";
import type { Task } from "@/lib/records/task";
import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import type { StoredKey } from "@/lib/storage/stored-keys";
import { isThreadWaiting, type ThreadState } from "./thread-state";

/** Whose threads a list shows. */
export const THREAD_SCOPES = ["mine", "shared", "automated", "all"] as const;

export type ThreadScope = (typeof THREAD_SCOPES)[number];

type OwnedThread = ThreadState & Pick<Task, "ownership">;

export function readThreadScope(listId: string): ThreadScope {
  const stored = readStoredText(storageKey(listId));
  return THREAD_SCOPES.find((scope) => scope === stored) ?? "mine";
}

export function saveThreadScope(listId: string, scope: ThreadScope): void {
  writeStoredText(storageKey(listId), scope);
}

/**
 * Filters a list by scope. `openNow` has the threads outside the scope that are open or waiting for the user. Both
 * lists preserve the input order.
 */
export function scopeThreads<Thread extends OwnedThread>(
  threads: readonly Thread[],
  scope: ThreadScope,
  openThreadId: string | null,
): { readonly inScope: readonly Thread[]; readonly openNow: readonly Thread[] } {
  if (scope === "all") return { inScope: threads, openNow: [] };
  const isInScope = (thread: Thread) => ownershipOf(thread) === scope;
  return {
    inScope: threads.filter(isInScope),
    openNow: threads.filter(
      (thread) => !isInScope(thread) && (thread.threadId === openThreadId || isThreadWaiting(thread)),
    ),
  };
}

/** Whether any thread is shared or automated. Only then does a list need a scope picker. */
export function hasForeignThreads(threads: readonly Pick<Task, "ownership">[]): boolean {
  return threads.some((thread) => ownershipOf(thread) !== "mine");
}

/**
 * The scopes that contain unread threads. The scope picker marks them, so that users find the thread for which a bot is
 * marked as unread.
 */
export function unreadScopes(threads: readonly OwnedThread[]): readonly ThreadScope[] {
  return THREAD_SCOPES.filter((scope) => threads.some((thread) => thread.unread && ownershipOf(thread) === scope));
}

/** The text for a list that has no threads in this scope. */
export function threadScopeEmptyText(scope: ThreadScope): string | undefined {
  return scope === "all" ? undefined : translate(`threadScope.empty.${scope}`);
}

function ownershipOf(thread: Pick<Task, "ownership">): ThreadScope {
  return thread.ownership ?? "mine";
}

function storageKey(listId: string): StoredKey {
  return `orvane.threadScope.${listId}`;
}
