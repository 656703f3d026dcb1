import { ignored } from "@shared/errors/ignored";
import { MAX_WORKSPACE_UPLOAD, UPLOAD_TOO_LARGE, WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { HttpError, jsonResponse } from "../router/responses";
import { type RouteContext, registerGet, registerPost } from "../router/router";
import { type BotRecord, findSession } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { refreshComputerStatuses, threadComputerState } from "../runtime/turns/computer/computer-state";
import { requestComputer, wakeOptionsOf } from "../runtime/turns/computer/request-computer";
import { setComputerStatus } from "../runtime/turns/computer/show-starting";

/** Routes for the files on a thread's computer. They wake a sleeping computer unless the query has `wake=0`. */
export function registerWorkspaceRoutes(): void {
  // The user cannot take control of a cloud computer's screen.
  const notHeldResponse = () => jsonResponse({ held: false, helpReason: null });
  registerGet("/api/bots/:id/computer/control", notHeldResponse);
  registerPost("/api/bots/:id/computer/control", notHeldResponse);
  registerPost("/api/bots/:id/computer/viewer-close", () => jsonResponse({ ok: true }));

  registerGet("/api/bots/:id/workspace", async (context) => {
    const { bot, threadId, query, withFiles } = await requestedWorkspace(context);
    const path = normalizeSandboxPath(query.get("path") ?? "");
    const wasAsleep = threadComputerState(bot, threadId) !== "running";
    const listed = await withFiles((files) => files.list(path));
    setComputerStatus(bot, threadId, "running");
    const entries = listed.map(({ name, absolute, path: inWorkspace, type, ignored, size, modified }) => ({
      name,
      path: absolute || (path === WORKSPACE_ROOT ? inWorkspace : childPath(path, name)),
      type,
      ignored,
      size,
      modified,
    }));
    return jsonResponse({ path, status: "running", wasAsleep, entries });
  });

  registerGet("/api/bots/:id/workspace/file", async (context) => {
    const { query, withFiles } = await requestedWorkspace(context);
    const wanted = query.get("path");
    if (!wanted) throw new HttpError("path is required");
    const path = normalizeSandboxPath(wanted);
    return jsonResponse({ ...(await withFiles((files) => files.read(path))), path });
  });

  registerPost("/api/bots/:id/workspace/upload", async (context) => {
    const { query, withFiles } = await requestedWorkspace(context);
    const folder = normalizeSandboxPath(query.get("dir") ?? "");
    const name = safeFileName(query.get("name") ?? "");
    const file = await readUpload(context.request);
    const [stored] = await withFiles(async (files) => {
      await files.mkdir(folder).catch(ignored("the upload reports a folder that is unusable"));
      return files.upload(file, folder, name);
    });
    // The runtime may store the file under another name if the wanted one is taken.
    return jsonResponse({ path: childPath(folder, stored?.path.split("/").at(-1) || name) });
  });

  registerGet("/api/bots/:id/workspace/status", async (context) => {
    const { bot, threadId, query } = await requestedWorkspace(context);
    if (query.get("fresh") === "1") await refreshComputerStatuses(bot);
    return jsonResponse({ threadId, status: threadComputerState(bot, threadId) });
  });
}

async function requestedWorkspace({ params, url }: RouteContext<"id">) {
  const query = url.searchParams;
  const bot = await loadBot(params.id);
  const threadId = threadForBot(bot, query.get("threadId"));
  const withFiles = <Result>(request: (files: SessionHandle["files"]) => Promise<Result>) =>
    requestComputer(bot, threadId, (handle) => request(handle.filesWithoutWaking), wakeOptionsOf(url));
  return { bot, threadId, query, withFiles };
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

function childPath(folder: string, name: string): string {
  return `${folder.replace(/\/$/, "")}/${name}`;
}

function safeFileName(wanted: string): string {
  const name = wanted.trim();
  if (["", ".", ".."].includes(name) || /[/\\\0]/.test(name)) throw new HttpError("That file name can't be used");
  return name;
}

async function readUpload(request: Request): Promise<Blob> {
  const tooLarge = new HttpError(UPLOAD_TOO_LARGE, 413);
  if (Number(request.headers.get("content-length")) > MAX_WORKSPACE_UPLOAD) throw tooLarge;
  const bytes = await request.blob();
  if (bytes.size > MAX_WORKSPACE_UPLOAD) throw tooLarge;
  const type = request.headers.get("content-type")?.split(";")[0]?.trim() || "application/octet-stream";
  return new Blob([bytes], { type });
}
