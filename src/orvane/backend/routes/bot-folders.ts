import type { ThreadFolder } from "@/lib/records/bot";
import { registerDelete, registerPatch, registerPost } from "../router/router";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { changedBotResponse } from "./changed-bot";

/** Routes for the folders that group a bot's threads. The URL paths call them "projects". */
export function registerFolderRoutes(): void {
  registerPost("/api/bots/:id/projects", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { name, emoji } = await body();
    const folder: ThreadFolder = {
      id: crypto.randomUUID(),
      name: (typeof name === "string" && name.trim()) || "Folder",
      ...(typeof emoji === "string" && { emoji }),
    };
    saveFolders(bot, [...foldersOf(bot), folder]);
    return changedBotResponse(bot, 201, { project: folder });
  });

  registerPatch("/api/bots/:id/projects/order", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { projectIds: ids } = await body();
    const folders = foldersOf(bot);
    const first = (Array.isArray(ids) ? ids : []).flatMap((id) => folders.find((folder) => folder.id === id) ?? []);
    saveFolders(bot, [...new Set([...first, ...folders])]);
    return changedBotResponse(bot);
  });

  registerPatch("/api/bots/:id/projects/:projectId", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const fields = await body();
    const { name, emoji } = fields;
    const changes = {
      ...(typeof name === "string" && { name }),
      ...("emoji" in fields && { emoji: typeof emoji === "string" ? emoji : undefined }),
    };
    saveFolders(
      bot,
      foldersOf(bot).map((folder) => (folder.id === params.projectId ? { ...folder, ...changes } : folder)),
    );
    return changedBotResponse(bot);
  });

  registerDelete("/api/bots/:id/projects/:projectId", async ({ params }) => {
    const bot = await loadBot(params.id);
    const filed = Object.entries(readBotPrefs(botIdOf(bot)).threadFolders ?? {});
    saveBotPrefs(botIdOf(bot), {
      folders: foldersOf(bot).filter(({ id }) => id !== params.projectId),
      threadFolders: Object.fromEntries(filed.filter(([, folderId]) => folderId !== params.projectId)),
    });
    return changedBotResponse(bot);
  });
}

function foldersOf(bot: BotRecord): readonly ThreadFolder[] {
  return readBotPrefs(botIdOf(bot)).folders ?? [];
}

function saveFolders(bot: BotRecord, folders: readonly ThreadFolder[]): void {
  saveBotPrefs(botIdOf(bot), { folders });
}
