import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { ACTION_KINDS } from "@/lib/approvals/action-policy";
import { prefixedModelId } from "@/lib/models/model-id";
import type { ActionKind } from "@/lib/records/approval";
import { optionalText } from "../platform/lenient-fields";
import { undefinedIfNotFound } from "../platform/not-found";
import { errorResponse, HttpError, jsonResponse } from "../router/responses";
import { type RouteContext, registerPatch } from "../router/router";
import { type AgentChanges, NoAgentError, updateAgentConfig } from "../runtime/bots/agent";
import { emitBotFrame, setThreadUnread } from "../runtime/bots/bot-events";
import { type BotRecord, botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";
import { renameBot } from "../runtime/bots/projects";
import { type BotPrefs, readAllPreferences, readBotPrefs, saveBotPrefs } from "../runtime/preferences/bot-preferences";
import { readPreferenceFields } from "../runtime/preferences/preference-fields";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import { emitTeamsFrame, moveToTeam } from "../runtime/teams/teams";
import { needsComputerRequests, setComputerAskPolicy } from "../runtime/this-pc/ask-policy";
import { deletePersistedImage, persistImageAttachment } from "../runtime/uploads/persisted-images";
import { attachmentNameFromUrl } from "../runtime/uploads/upload-names";

type Body = Readonly<Record<string, unknown>>;

/** Preferences that are copied from the request body unchanged; null clears one. */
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

const platformChanges = z.object({
  name: optionalText,
  soul: optionalText,
  /** The soul before the change, to detect a conflict with another window. */
  soulBefore: optionalText,
  description: optionalText,
  modelSelection: z.object({ model: optionalText }).optional().catch(undefined),
});

export function registerBotSettingsRoute(): void {
  registerPatch("/api/bots/:id", changeBot);
}

/** Updates a bot. If the platform rejects a field, responds with the reason; the other fields stay saved. */
export async function changeBot({ params, body }: RouteContext<"id">): Promise<Response> {
  const bot = await loadBot(params.id);
  const given = await body();
  const avatar = await avatarChange(bot, given);
  // No `await` until these are saved: lists and rules are merged into the stored ones.
  const changes = { ...preferenceChanges(bot, given), ...avatar };
  if ("section" in changes) moveToTeam(bot, changes.section);
  if (Object.keys(changes).length > 0) saveBotPrefs(botIdOf(bot), changes);
  if (typeof given.unread === "boolean" && bot.activeThreadId) setThreadUnread(bot, bot.activeThreadId, given.unread);

  const results = [await saveName(bot, given), await saveAgent(bot, given), await applyComputerRule(bot, given)];
  const errors = results.filter((error) => error !== undefined);
  logChange(bot, Object.keys(changes), Object.keys(given), errors);
  emitBotFrame(bot);
  if ("section" in changes) emitTeamsFrame();
  return errors.length > 0 ? errorResponse(errors.join(" "), 502) : jsonResponse({ bot: serializeBot(bot) });
}

function preferenceChanges(bot: BotRecord, given: Body): BotPrefs {
  const read = readPreferenceFields(given);
  const named = PREFERENCES.filter((field) => field in given).map((field) => [field, read[field]]);
  return {
    ...Object.fromEntries(named),
    ...("approvalRules" in given && { approvalRules: approvalRulesOf(given.approvalRules) }),
    ...(isRecord(given.approvalRuleChanges) && { approvalRules: mergeApprovalRules(bot, given.approvalRuleChanges) }),
    // The new rule replaces the choice that was made in the menu of This PC.
    ...(changesComputerRule(given) && { computerAutoRun: true }),
    ...(typeof given.alwaysAllowRemoval === "string" && {
      alwaysAllow: alwaysAllowWithout(bot, given.alwaysAllowRemoval),
    }),
    ...(given.resetApprovalToAsk === true && { approvalMode: "ask", autoApprove: false, alwaysAllow: [] }),
  };
}

/** Extracts the valid approval rules. They replace the stored rules entirely. */
function approvalRulesOf(rules: unknown): BotPrefs["approvalRules"] {
  const given: Body = typeof rules === "object" ? { ...rules } : {};
  const known = ACTION_KINDS.map((kind) => [kind, given[kind]] as const);
  return Object.fromEntries(
    known.filter((rule): rule is [ActionKind, "ask" | "allow" | "block"] =>
      ["ask", "allow", "block"].includes(String(rule[1])),
    ),
  );
}

/**
 * Merges changed approval rules into the stored ones, so that two windows do not overwrite each other's rules. An
 * invalid value removes a rule.
 */
function mergeApprovalRules(bot: BotRecord, changes: Body): BotPrefs["approvalRules"] {
  const stored = readAllPreferences()[botIdOf(bot)]?.approvalRules;
  return approvalRulesOf({ ...(isRecord(stored) && stored), ...changes });
}

/**
 * Removes one always-allowed tool. A whole list from the UI could bring back a tool that another window has removed.
 */
function alwaysAllowWithout(bot: BotRecord, tool: string): readonly string[] {
  readAllPreferences(); // another window may have written to storage
  return (readBotPrefs(botIdOf(bot)).alwaysAllow ?? []).filter((other) => other !== tool);
}

/**
 * Stores a new avatar image on this device and deletes the previous one, unless a duplicate of the bot still uses it.
 */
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
  const users = Object.values(readAllPreferences()).filter((preferences) => preferences.avatarUrl === before);
  if (nameBefore && users.length === 1) await deletePersistedImage(nameBefore);
  return { avatarUrl: name ? String(avatarUrl) : null };
}

function changesComputerRule({ approvalRuleChanges }: Body): boolean {
  return isRecord(approvalRuleChanges) && "computer" in approvalRuleChanges;
}

/**
 * Applies a changed rule for the user's computer. The platform must ask before each action there if the rule is to ask
 * or block, because the bot otherwise acts without a request.
 */
async function applyComputerRule(bot: BotRecord, given: Body): Promise<string | undefined> {
  if (!changesComputerRule(given)) return undefined;
  try {
    await undefinedIfNotFound(setComputerAskPolicy(bot, needsComputerRequests(bot)));
    return undefined;
  } catch (error) {
    return `Couldn't save on Orvane what the bot may do on your computer: ${reasonOf(error)}`;
  }
}

async function saveName(bot: BotRecord, given: Body): Promise<string | undefined> {
  const name = platformChanges.parse(given).name?.trim();
  const { name: before } = bot.project;
  if (!name || name === before) return undefined;
  try {
    await renameBot(bot, name);
    return undefined;
  } catch (error) {
    return `Couldn't rename the bot on Orvane, so the web still shows "${before}": ${reasonOf(error)}`;
  }
}

/**
 * Saves the agent's fields and returns an error message on failure. Without an agent, the description is saved only as
 * a preference.
 */
async function saveAgent(bot: BotRecord, given: Body): Promise<string | undefined> {
  const { soul, soulBefore, description, modelSelection } = platformChanges.parse(given);
  const model = modelSelection?.model;
  const changes: AgentChanges = {
    ...(soul !== undefined && { prompt: soul }),
    ...(description !== undefined && { description }),
    ...(model && { model: prefixedModelId(model) }),
  };
  if (Object.keys(changes).length === 0) return undefined;
  const saveDescription = () => {
    if (description !== undefined) saveBotPrefs(botIdOf(bot), { description });
  };
  try {
    await updateAgentConfig(bot, changes, soulBefore);
    saveDescription();
    return undefined;
  } catch (error) {
    const hasNoAgent = error instanceof NoAgentError;
    if (hasNoAgent) saveDescription();
    const failedFields = [
      soul !== undefined && "instructions",
      description !== undefined && !hasNoAgent && "description",
      model && "model",
    ].filter(Boolean);
    return failedFields.length > 0 ? agentErrorText(failedFields.join(" and "), error) : undefined;
  }
}

/** The user-facing message for agent fields that could not be saved. */
export function agentErrorText(failedFields: string, error: unknown): string {
  return `Couldn't save the bot's ${failedFields} on Orvane: ${reasonOf(error)}`;
}

function logChange(
  { project }: BotRecord,
  saved: readonly string[],
  given: readonly string[],
  errors: readonly string[],
): void {
  const outcome = errors.length > 0 ? `; problems: ${errors.join(" | ")}` : "";
  const fields = saved.join(",") || "(no prefs)";
  console.info(`[orvane bots] PATCH ${project.name}: saved ${fields}; body ${given.join(",")}${outcome}`);
}
