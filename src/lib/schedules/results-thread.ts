import type { Bot } from "@/lib/records/bot";
import type { Task } from "@/lib/records/task";

/**
 * Whether a routine's results may go to this thread. Threads that another person has shared are excluded, and so are
 * threads in which the bot works for a room. The room would not show the results, but its other members could ask the
 * bot for them.
 */
export function canCollectResults({ ownership, isForRoom }: Task): boolean {
  return ownership === undefined && !isForRoom;
}

/**
 * The id of the thread that collects a new routine's results: the bot's oldest suitable thread that is not archived, or
 * else its current thread. Null gives each run its own thread. A thread on the user's own computer is not suitable: the
 * runs would fail while that computer is off.
 */
export function defaultResultsThread(bot: Bot | null | undefined): string | null {
  const threads = bot?.tasks.filter((task) => canCollectResults(task) && !task.execution) ?? [];
  const open = threads.filter(({ archivedAt }) => !archivedAt);
  const oldest = open.toSorted((one, other) => one.createdAt - other.createdAt)[0];
  const current = threads.find(({ threadId }) => threadId === bot?.threadId);
  return (oldest ?? current)?.threadId ?? null;
}

/**
 * Returns the name of the user's own computer if runs that post to this thread work there, and undefined if they work
 * in the cloud.
 */
export function computerOfRuns(bot: Bot | undefined, resultsThreadId: string | null | undefined): string | undefined {
  const thread = bot?.tasks.find(({ threadId }) => threadId === resultsThreadId);
  return thread?.execution && (thread.execution.deviceName || "This PC");
}
