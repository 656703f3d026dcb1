import type { Bot } from "@/lib/records/bot";

/**
 * The id of the thread that collects a new routine's results: the bot's oldest thread that is neither archived nor
 * created by a run, or else its current thread. Null gives each run its own thread.
 */
export function defaultResultsThread(bot: Bot | null | undefined): string | null {
  const threads = bot?.tasks.filter(({ ownership }) => ownership !== "automated") ?? [];
  const open = threads.filter(({ archivedAt }) => !archivedAt);
  const oldest = open.toSorted((one, other) => one.createdAt - other.createdAt)[0];
  const current = threads.find(({ threadId }) => threadId === bot?.threadId);
  return (oldest ?? current)?.threadId ?? null;
}
