import { reasonOf } from "@shared/problems/reason";
import { z } from "zod";
import type { ActionKind } from "@/lib/records/approval";
import { errorResponse, HttpError, jsonResponse } from "../router/responses";
import type { RouteContext } from "../router/router";
import { type AgentChanges, NoAgentError, updateAgentConfig } from "../runtime/bots/agent";
import { emitBotFrame, setThreadUnread } from "../runtime/bots/announce";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { renameBot } from "../runtime/bots/projects";
import { type BotPrefs, readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readPreferenceFields } from "../runtime/preferences/preference-fields";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import { announceTeams, moveToTeam } from "../runtime/teams/teams";
import { deletePersistedImage, persistImageAttachment } from "../runtime/uploads/persisted-images";
import { attachmentNameFromUrl } from "../runtime/uploads/upload-names";
import { prefixedModelId } from "../runtime/wording/model-names";

type Body = Readonly<Record<string, unknown>>;

/** Preferences that are taken over as they are given; null takes one back. */
const PREFERENCES = [
  "color",
  "notifications",
  "mascotExpression",
  "mascotBody",
  "mascotStyle",
  "mascotProp",
  "avatarCrop",
  "pinned",
  "hidden",
  "section",
  "speakReplies",
  "keepGoing",
  "voice",
  "approvalMode",
  "autoApprove",
  "alwaysAllow",
  "title",
] as const satisfies readonly (keyof BotPrefs)[];

const ACTION_KINDS: readonly ActionKind[] = ["send", "delete", "edit", "run", "web", "computer", "self", "other"];

const text = z.string().optional().catch(undefined);

const platformChanges = z.object({
  name: text,
  soul: text,
  description: text,
  modelSelection: z.object({ model: text }).optional().catch(undefined),
});

/** Changes a bot. What cannot be saved on the platform is answered with its reason; the rest stays saved. */
export async function changeBot({ params, body }: RouteContext<"id">): Promise<Response> {
  const bot = await loadBot(params.id);
  const given = await body();
  const changes = { ...preferenceChanges(given), ...(await avatarChange(bot, given)) };
  if ("section" in changes) moveToTeam(bot, changes.section);
  if (Object.keys(changes).length > 0) saveBotPrefs(botIdOf(bot), changes);
  if (typeof given.unread === "boolean" && bot.activeThreadId) setThreadUnread(bot, bot.activeThreadId, given.unread);

  const problems = [await saveName(bot, given), await saveAgent(bot, given)].filter((problem) => problem !== undefined);
  logChange(bot, Object.keys(changes), Object.keys(given), problems);
  emitBotFrame(bot);
  if ("section" in changes) announceTeams();
  return problems.length > 0 ? errorResponse(problems.join(" "), 502) : jsonResponse({ bot: serializeBot(bot) });
}

function preferenceChanges(given: Body): BotPrefs {
  const read = readPreferenceFields(given);
  const named = PREFERENCES.filter((field) => field in given).map((field) => [field, read[field]]);
  return {
    ...Object.fromEntries(named),
    ...("approvalRules" in given && { approvalRules: approvalRulesOf(given.approvalRules) }),
    ...(given.resetApprovalToAsk === true && { approvalMode: "ask", autoApprove: false, alwaysAllow: [] }),
  };
}

/** The rules replace the stored ones as a whole. */
function approvalRulesOf(rules: unknown): BotPrefs["approvalRules"] {
  const given: Body = typeof rules === "object" ? { ...rules } : {};
  const known = ACTION_KINDS.map((kind) => [kind, given[kind]] as const);
  return Object.fromEntries(
    known.filter((rule): rule is [ActionKind, "ask" | "allow" | "block"] =>
      ["ask", "allow", "block"].includes(String(rule[1])),
    ),
  );
}

/** A new picture is kept on this device, in place of the one before. */
async function avatarChange(bot: BotRecord, given: Body): Promise<BotPrefs> {
  if (!("avatarUrl" in given)) return {};
  const { avatarUrl } = given;
  const before = readBotPrefs(botIdOf(bot)).avatarUrl;
  if (avatarUrl === before) return {};
  const name = typeof avatarUrl === "string" ? attachmentNameFromUrl(avatarUrl) : undefined;
  if (avatarUrl !== null && !name) throw new HttpError("That is not a stored image this app can use as an avatar");
  if (name && !(await persistImageAttachment(name))) {
    throw new HttpError("That image is no longer held on this device — pick it again", 410);
  }
  const nameBefore = attachmentNameFromUrl(before ?? "");
  if (nameBefore) await deletePersistedImage(nameBefore);
  return { avatarUrl: name ? String(avatarUrl) : null };
}

async function saveName(bot: BotRecord, given: Body): Promise<string | undefined> {
  const name = platformChanges.parse(given).name?.trim();
  const { name: before } = bot.project;
  if (!name || name === before) return undefined;
  try {
    await renameBot(bot, name);
    return undefined;
  } catch (problem) {
    return `Couldn't rename the bot on Orvane, so the web still shows "${before}": ${reasonOf(problem)}`;
  }
}

/** Where there is no agent, a description is kept on this device alone. */
async function saveAgent(bot: BotRecord, given: Body): Promise<string | undefined> {
  const { soul, description, modelSelection } = platformChanges.parse(given);
  const model = modelSelection?.model;
  const changes: AgentChanges = {
    ...(soul !== undefined && { prompt: soul }),
    ...(description !== undefined && { description }),
    ...(model && { model: prefixedModelId(model) }),
  };
  if (Object.keys(changes).length === 0) return undefined;
  const keepDescription = () => {
    if (description !== undefined) saveBotPrefs(botIdOf(bot), { description });
  };
  try {
    await updateAgentConfig(bot, changes);
    keepDescription();
    return undefined;
  } catch (problem) {
    const hasNoAgent = problem instanceof NoAgentError;
    if (hasNoAgent) keepDescription();
    const refused = [
      soul !== undefined && "instructions",
      description !== undefined && !hasNoAgent && "description",
      model && "model",
    ].filter(Boolean);
    return refused.length > 0 ? agentProblem(refused.join(" and "), problem) : undefined;
  }
}

/** What a person reads when a part of the agent's configuration could not be saved. */
export function agentProblem(refused: string, problem: unknown): string {
  return `Couldn't save the bot's ${refused} on Orvane: ${reasonOf(problem)}`;
}

function logChange(
  { project }: BotRecord,
  saved: readonly string[],
  given: readonly string[],
  problems: readonly string[],
): void {
  const outcome = problems.length > 0 ? `; problems: ${problems.join(" | ")}` : "";
  const fields = saved.join(",") || "(no prefs)";
  console.info(`[orvane bots] PATCH ${project.name}: saved ${fields}; body ${given.join(",")}${outcome}`);
}
