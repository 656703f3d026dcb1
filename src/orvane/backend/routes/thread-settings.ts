import { reasonOf } from "@shared/problems/reason";
import { z } from "zod";
import { errorResponse, HttpError } from "../router/responses";
import type { RouteContext } from "../router/router";
import { updateAgentConfig } from "../runtime/bots/agent";
import { emitBotFrame, setThreadUnread } from "../runtime/bots/announce";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { resolveExecutionTarget } from "../runtime/bots/execution-target";
import { loadBot } from "../runtime/bots/load-bots";
import { renameThreadSession } from "../runtime/bots/thread-sessions";
import { readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readPreferenceFields } from "../runtime/preferences/preference-fields";
import { saveThreadPreference } from "../runtime/preferences/thread-preferences";
import { pinRow } from "../runtime/threads/row-marks";
import { prefixedModelId } from "../runtime/wording/model-names";
import { agentProblem } from "./bot-settings";
import { answerChangedBot } from "./changed-bot";

type Body = Readonly<Record<string, unknown>>;

const text = z.string().optional().catch(undefined);

const modelSchema = z
  .object({ model: z.string().min(1), effort: text, variant: text })
  .optional()
  .catch(undefined);

/** Changes a thread's settings, one after another: what is saved stays saved when a later one is refused. */
export async function changeThread({ params, body }: RouteContext<"id" | "threadId">): Promise<Response> {
  const bot = await loadBot(params.id);
  const { threadId } = params;
  const given = await body();
  if (typeof given.title === "string") await rename(bot, threadId, given.title);
  savePlace(bot, threadId, given);
  const problem = await saveModel(bot, threadId, given);
  try {
    if ("execution" in given) await saveExecution(bot, threadId, given.execution);
  } catch (refusal) {
    emitBotFrame(bot);
    throw refusal;
  }
  saveApproval(bot, threadId, given);
  const answer = answerChangedBot(bot);
  return problem ? errorResponse(problem, 502) : answer;
}

async function rename(bot: BotRecord, threadId: string, title: string): Promise<void> {
  try {
    await renameThreadSession(bot, threadId, title);
  } catch (problem) {
    console.warn(`[orvane bots] rename ${threadId} failed:`, problem);
    const reason = reasonOf(problem);
    throw new HttpError(`Couldn't rename the thread on Orvane, so the web still shows the old name: ${reason}`, 502);
  }
}

/** Where the thread is found, and what is marked about it. */
function savePlace(bot: BotRecord, threadId: string, given: Body): void {
  const { projectId: folderId, pinnedMessageId: pin, archivedAt, unread } = given;
  if ("projectId" in given) {
    saveThreadPreference(
      bot,
      "threadFolders",
      threadId,
      typeof folderId === "string" ? folderId.trim() || undefined : undefined,
    );
  }
  if ("pinnedMessageId" in given) pinRow(bot, threadId, typeof pin === "string" && pin ? pin : undefined);
  if ("archivedAt" in given) {
    saveThreadPreference(bot, "threadArchived", threadId, typeof archivedAt === "number" ? archivedAt : undefined);
  }
  if (typeof unread === "boolean") setThreadUnread(bot, threadId, unread);
}

/** Answers why the model could not become the bot's own, where that was asked for. */
async function saveModel(bot: BotRecord, threadId: string, given: Body): Promise<string | undefined> {
  const chosen = modelSchema.parse(given.modelSelection);
  if (!chosen) return undefined;
  saveThreadPreference(bot, "threadModels", threadId, chosen);
  const place = `[orvane bots] model ${bot.project.name}/${threadId}: ${chosen.model}`;
  if (given.updateBotDefault !== true) {
    console.info(place);
    return undefined;
  }
  try {
    await updateAgentConfig(bot, { model: prefixedModelId(chosen.model) });
    console.info(`${place} (bot default too)`);
    return undefined;
  } catch (problem) {
    console.warn(`${place} (bot default NOT saved: ${reasonOf(problem)})`);
    return agentProblem("model", problem);
  }
}

async function saveExecution(bot: BotRecord, threadId: string, requested: unknown): Promise<void> {
  const target = await resolveExecutionTarget(requested);
  if (bot.busy.has(threadId)) throw new HttpError("Stop the current run before changing where this thread works", 409);
  saveThreadPreference(bot, "threadExecution", threadId, { ...target, setAt: Date.now() });
  const folder =
    target.target === "computer" ? `${target.deviceName} ${target.workingDirectory ?? "(no folder yet)"}` : "cloud";
  console.info(`[orvane bots] execution ${bot.project.name}/${threadId}: ${folder}`);
}

function saveApproval(bot: BotRecord, threadId: string, given: Body): void {
  const { approvalMode, autoApprove } = readPreferenceFields(given);
  const isReset = given.resetApprovalToAsk === true;
  const changes = {
    ...(typeof given.approvalMode === "string" && { approvalMode }),
    ...(autoApprove !== undefined && { autoApprove }),
    ...(isReset && { approvalMode: "ask" as const, autoApprove: false, alwaysAllow: [] }),
  };
  if (Object.keys(changes).length === 0) return;
  const before = readBotPrefs(botIdOf(bot)).threadApprovals?.[threadId];
  saveThreadPreference(bot, "threadApprovals", threadId, { ...before, ...changes });
  const isDefaultToo = given.updateBotDefault === true;
  if (isDefaultToo) saveBotPrefs(botIdOf(bot), changes);
  const saved = `${JSON.stringify(changes)}${isDefaultToo ? " (bot default too)" : ""}`;
  console.info(`[orvane bots] approval ${bot.project.name}/${threadId}: ${saved}`);
}
