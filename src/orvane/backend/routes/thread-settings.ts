import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { prefixedModelId } from "@/lib/models/model-id";
import { optionalText } from "../platform/lenient-fields";
import { errorResponse, HttpError } from "../router/responses";
import { type RouteContext, registerPatch } from "../router/router";
import { updateAgentConfig } from "../runtime/bots/agent";
import { emitBotFrame, setThreadUnread } from "../runtime/bots/bot-events";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { renameThreadSession } from "../runtime/bots/thread-sessions";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readPreferenceFields } from "../runtime/preferences/preference-fields";
import { saveThreadPreference } from "../runtime/preferences/thread-preferences";
import { resolveExecutionTarget } from "../runtime/this-pc/execution-target";
import { forgetComputerNotes } from "../runtime/this-pc/noted-threads";
import { prepareComputerThread } from "../runtime/this-pc/prepare-folder";
import { mirrorExecutionTarget } from "../runtime/this-pc/session-execution";
import { syncThreadFolders } from "../runtime/this-pc/thread-folders";
import { setPinnedRow } from "../runtime/threads/row-marks";
import { agentErrorText } from "./bot-settings";
import { changedBotResponse } from "./changed-bot";

type Body = Readonly<Record<string, unknown>>;

const modelSchema = z
  .object({ model: z.string().min(1), effort: optionalText, variant: optionalText })
  .optional()
  .catch(undefined);

export function registerThreadSettingsRoute(): void {
  registerPatch("/api/bots/:id/tasks/:threadId", changeThread);
}

/** Updates a thread's settings one after another. If one is rejected, the earlier ones stay saved. */
async function changeThread({ params, body }: RouteContext<"id" | "threadId">): Promise<Response> {
  const bot = await loadBot(params.id);
  const { threadId } = params;
  const fields = await body();
  if (typeof fields.title === "string") await renameThread(bot, threadId, fields.title);
  saveThreadListFields(bot, threadId, fields);
  const error = await saveModel(bot, threadId, fields);
  try {
    if ("execution" in fields) await saveExecution(bot, threadId, fields.execution);
  } catch (error) {
    emitBotFrame(bot);
    throw error;
  }
  saveApproval(bot, threadId, fields);
  const response = changedBotResponse(bot);
  return error ? errorResponse(error, 502) : response;
}

async function renameThread(bot: BotRecord, threadId: string, title: string): Promise<void> {
  try {
    await renameThreadSession(bot, threadId, title);
  } catch (error) {
    console.warn(`[orvane bots] rename ${threadId} failed:`, error);
    const reason = reasonOf(error);
    throw new HttpError(`Couldn't rename the thread on Orvane, so the web still shows the old name: ${reason}`, 502);
  }
}

/** Saves the thread's folder, pinned message, archived state and unread flag. */
function saveThreadListFields(bot: BotRecord, threadId: string, fields: Body): void {
  const { projectId: folderId, pinnedMessageId: pin, archivedAt, unread } = fields;
  if ("projectId" in fields) {
    saveThreadPreference(
      bot,
      "threadFolders",
      threadId,
      typeof folderId === "string" ? folderId.trim() || undefined : undefined,
    );
  }
  if ("pinnedMessageId" in fields) setPinnedRow(bot, threadId, typeof pin === "string" && pin ? pin : undefined);
  if ("archivedAt" in fields) {
    saveThreadPreference(bot, "threadArchived", threadId, typeof archivedAt === "number" ? archivedAt : undefined);
  }
  if (typeof unread === "boolean") setThreadUnread(bot, threadId, unread);
}

/** Saves the thread's model. Returns an error message if making it the bot's default was requested and failed. */
async function saveModel(bot: BotRecord, threadId: string, fields: Body): Promise<string | undefined> {
  const chosen = modelSchema.parse(fields.modelSelection);
  if (!chosen) return undefined;
  saveThreadPreference(bot, "threadModels", threadId, chosen);
  const place = `[orvane bots] model ${bot.project.name}/${threadId}: ${chosen.model}`;
  if (fields.updateBotDefault !== true) {
    console.info(place);
    return undefined;
  }
  try {
    await updateAgentConfig(bot, { model: prefixedModelId(chosen.model) });
    console.info(`${place} (bot default too)`);
    return undefined;
  } catch (error) {
    console.warn(`${place} (bot default NOT saved: ${reasonOf(error)})`);
    return agentErrorText("model", error);
  }
}

async function saveExecution(bot: BotRecord, threadId: string, requested: unknown): Promise<void> {
  const target = await resolveExecutionTarget(requested);
  if (bot.busy.has(threadId)) throw new HttpError("Stop the current run before changing where this thread works", 409);
  const chosen = { ...target, setAt: Date.now() };
  saveThreadPreference(bot, "threadExecution", threadId, chosen);
  void mirrorExecutionTarget(bot, threadId, chosen);
  const folder =
    target.target === "computer" ? `${target.deviceName} ${target.workingDirectory ?? "(no folder yet)"}` : "cloud";
  console.info(`[orvane bots] execution ${bot.project.name}/${threadId}: ${folder}`);
  if (target.target === "computer") {
    prepareComputerThread(bot, target).catch((error) =>
      console.warn("[orvane computer] set-up on select failed:", error),
    );
  } else {
    forgetComputerNotes(threadId);
    void syncThreadFolders();
  }
}

function saveApproval(bot: BotRecord, threadId: string, fields: Body): void {
  const { approvalMode, autoApprove } = readPreferenceFields(fields);
  const isReset = fields.resetApprovalToAsk === true;
  const changes = {
    ...(typeof fields.approvalMode === "string" && { approvalMode }),
    ...(autoApprove !== undefined && { autoApprove }),
    ...(isReset && { approvalMode: "ask" as const, autoApprove: false, alwaysAllow: [] }),
  };
  if (Object.keys(changes).length === 0) return;
  const before = readBotPrefs(botIdOf(bot)).threadApprovals?.[threadId];
  saveThreadPreference(bot, "threadApprovals", threadId, { ...before, ...changes });
  const isDefaultToo = fields.updateBotDefault === true;
  if (isDefaultToo) saveBotPrefs(botIdOf(bot), changes);
  const saved = `${JSON.stringify(changes)}${isDefaultToo ? " (bot default too)" : ""}`;
  console.info(`[orvane bots] approval ${bot.project.name}/${threadId}: ${saved}`);
}
