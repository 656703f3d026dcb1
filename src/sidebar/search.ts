import { botPreviewLine } from "@/lib/conversation/preview-line";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";

/** What is typed, as everything is compared with it. */
export function searchWords(typed: string): string {
  return typed.trim().toLowerCase();
}

/** Whether a search finds a bot by itself, and so shows all its threads. */
export function isBotNamed({ name, title }: Pick<Bot, "name" | "title">, words: string): boolean {
  return holds([name, title], words);
}

/** Whether it finds a thread of the bot, by its title or its folder. */
export function findsThread({ tasks, projects }: Pick<Bot, "tasks" | "projects">, words: string): boolean {
  return holds([...tasks.map(({ title }) => title), ...projects.map(({ name }) => name)], words);
}

export function findsBot(bot: Bot, words: string): boolean {
  return words === "" || isBotNamed(bot, words) || findsThread(bot, words) || holds([botPreviewLine(bot)], words);
}

export function findsGroup({ name, tasks }: Group, words: string): boolean {
  return holds([name, ...tasks.map(({ title }) => title)], words);
}

export function holds(texts: readonly string[], words: string): boolean {
  return texts.some((text) => text.toLowerCase().includes(words));
}
