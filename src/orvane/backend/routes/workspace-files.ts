import { HttpError, jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { type BotRecord, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { liveRecordFor } from "../runtime/threads/live-threads";
import { retryWhileComputerWakes } from "../runtime/threads/retry-while-waking";

/** Routes for the files on a thread's computer. */
export function registerWorkspaceRoutes(): void {
  registerGet("/api/bots/:id/workspace/file", async ({ params, url }) => {
    const bot = await loadBot(params.id);
    const threadId = threadForBot(bot, url.searchParams.get("threadId"));
    const wanted = url.searchParams.get("path");
    if (!wanted) throw new HttpError("path is required");
    const path = normalizeSandboxPath(wanted);
    const { files } = liveRecordFor(bot, threadId).handle;
    const file = await retryWhileComputerWakes(() => files.read(path));
    return jsonResponse({ ...file, path });
  });
}

function threadForBot(bot: BotRecord, threadId: string | null): string {
  const known = threadId && findSession(bot, threadId) ? threadId : bot.activeThreadId;
  if (!known) throw new HttpError("This bot has no thread yet — send it a message first", 409);
  return known;
}

/**
 * Returns the absolute path in the sandbox. A path outside the allowed root folders is treated as relative to
 * /workspace.
 */
export function normalizeSandboxPath(wanted: string): string {
  const path = wanted.trim().replace(/[\\/]+/g, "/") || "/workspace";
  if (path.split("/").includes("..")) throw new HttpError("Invalid path");
  const isOpenFolder = /^\/(?:workspace|tmp|home|opt)(?:\/|$)/.test(path);
  return isOpenFolder ? path : `/workspace/${path.replace(/^\//, "")}`;
}
