import { botPreviewLine } from "@/lib/conversation/preview-line";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { foldText } from "@/lib/text/fold-text";
import { threadTitle } from "@/lib/threads/thread-title";

/** Normalizes the typed text into the query that the functions below expect. */
export function normalizeQuery(typed: string): string {
  return foldText(typed.trim());
}

/** Whether the query matches the bot's name or title; all of its threads are then shown. */
export function matchesBotName({ name, title }: Pick<Bot, "name" | "title">, query: string): boolean {
  return anyIncludes([name, title], query);
}

/** Whether the query matches one of the bot's thread titles or folder names. */
export function matchesThread({ tasks, projects }: Pick<Bot, "tasks" | "projects">, query: string): boolean {
  return anyIncludes([...tasks.map(threadTitle), ...projects.map(({ name }) => name)], query);
}

export function matchesBot(bot: Bot, query: string): boolean {
  return (
    query === "" || matchesBotName(bot, query) || matchesThread(bot, query) || anyIncludes([botPreviewLine(bot)], query)
  );
}

export function matchesGroup({ name, tasks }: Group, query: string): boolean {
  return anyIncludes([name, ...tasks.map(threadTitle)], query);
}

export function anyIncludes(texts: readonly string[], query: string): boolean {
  return texts.some((text) => foldText(text).includes(query));
}
