import type { Bot } from "@/lib/records/bot";

/** The thread that collects a new routine's results: the bot's oldest thread that is neither archived nor of a run. */
export function defaultResultsThread(bot: Bot | null | undefined): string | null {
  if (!bot) return null;
  const candidates = bot.tasks.filter(({ ownership, archivedAt }) => ownership !== "automated" && !archivedAt);
  const oldest = candidates.toSorted((one, other) => one.createdAt - other.createdAt)[0];
  return oldest?.threadId || bot.threadId || null;
}
