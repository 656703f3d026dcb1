import { isRecord } from "@shared/values/is-record";
import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import type { ApprovalRules } from "@/lib/records/approval";
import type { ExecutionTarget } from "@/lib/records/computer";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { getDefaultModel } from "../bots/default-model";
import { isRoomSeat } from "../bots/registry";
import { lastRuntimeModelId } from "../threads/live-threads";
import { type BotPrefs, readAllPreferences, readBotPrefs, saveBotPrefs } from "./bot-preferences";

/** How much a thread's tools may do without approval, strictest first. */
export type ApprovalLevel = "ask" | "auto" | "full";

/** The preference fields that are maps keyed by thread id. */
type ThreadField = {
  [Field in keyof BotPrefs]-?: Field extends `thread${string}` ? Field : never;
}[keyof BotPrefs];

type ThreadValue<Field extends ThreadField> = NonNullable<BotPrefs[Field]>[string];

/** Sets a thread's value in a per-thread preference; undefined removes it. */
export function saveThreadPreference<Field extends ThreadField>(
  bot: BotRecord,
  field: Field,
  threadId: string,
  value: ThreadValue<Field> | undefined,
): void {
  const others = withoutThread(storedFields(bot)[field], threadId);
  const change = [field, value === undefined ? others : { ...others, [threadId]: value }];
  saveBotPrefs(botIdOf(bot), Object.fromEntries([change]));
}

export function forgetThreadPreferences(bot: BotRecord, threadId: string): void {
  const fields = Object.entries(storedFields(bot)).flatMap(([field, values]) => {
    if (!field.startsWith("thread") || !isRecord(values) || !Object.hasOwn(values, threadId)) return [];
    return [[field, withoutThread(values, threadId)]];
  });
  if (fields.length > 0) saveBotPrefs(botIdOf(bot), Object.fromEntries(fields));
}

/**
 * The bot's preferences as stored. Parsing would drop the fields of newer app versions, which a change of one thread
 * must keep.
 */
function storedFields(bot: BotRecord): Readonly<Record<string, unknown>> {
  return readAllPreferences()[botIdOf(bot)] ?? {};
}

function withoutThread(values: unknown, threadId: string): Readonly<Record<string, unknown>> {
  const { [threadId]: _, ...others } = isRecord(values) ? values : {};
  return others;
}

/**
 * The thread's effective model: the user's choice, else the last one used, else the bot's, else the account's default.
 */
export function threadModel(bot: BotRecord, threadId: string): string | null {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId]?.model;
  return chosen ?? lastThreadModel(threadId) ?? bot.agent?.model ?? getDefaultModel();
}

/**
 * The "provider/model" that the thread keeps using. Undefined for a group chat's seat: it follows the bot's default,
 * because the user cannot choose another model there.
 */
export function lastThreadModel(threadId: string): string | undefined {
  return isRoomSeat(threadId) ? undefined : lastRuntimeModelId(threadId);
}

/** Clears the model that the user chose for the thread and returns it; null if there was none. */
export function clearThreadModel(bot: BotRecord, threadId: string): string | null {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId]?.model;
  if (chosen === undefined) return null;
  saveThreadPreference(bot, "threadModels", threadId, undefined);
  return chosen;
}

export function threadApprovalMode(bot: BotRecord, threadId: string): ApprovalLevel {
  const preferences = readBotPrefs(botIdOf(bot));
  const own = preferences.threadApprovals?.[threadId];
  const decides = own?.approvalMode === undefined && own?.autoApprove === undefined ? preferences : own;
  const mode = effectiveApprovalMode(decides);
  if (mode === "full" || mode === "custom") return "full";
  return mode === "ask" ? "ask" : "auto";
}

/**
 * The user's rules by kind of action. "Ask before each action" in the menu of This PC counts as the rule "ask" for
 * using it. Earlier versions could store it beside another rule from the bot's settings: the stricter one then holds.
 */
export function userApprovalRules(bot: BotRecord): ApprovalRules {
  const { computerAutoRun, approvalRules } = readBotPrefs(botIdOf(bot));
  const asks = computerAutoRun === false && approvalRules?.computer !== "block";
  return { ...approvalRules, ...(asks && { computer: "ask" as const }) };
}

export function threadExecutionTarget(bot: BotRecord, threadId: string): ExecutionTarget {
  return readBotPrefs(botIdOf(bot)).threadExecution?.[threadId] ?? { target: "cloud" };
}
