import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import type { ExecutionTarget } from "@/lib/records/computer";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { getDefaultModel } from "../bots/default-model";
import { lastRuntimeModelId } from "../threads/live-threads";
import { type BotPrefs, readBotPrefs, saveBotPrefs } from "./bot-preferences";

/** How freely a thread's tools may act, from the most careful level on. */
export type ApprovalLevel = "ask" | "auto" | "full";

/** The preferences that hold something for each thread. */
type ThreadField = {
  [Field in keyof BotPrefs]-?: Field extends `thread${string}` ? Field : never;
}[keyof BotPrefs];

type ThreadValue<Field extends ThreadField> = NonNullable<BotPrefs[Field]>[string];

/** Sets what one preference holds for a thread; undefined removes it. */
export function saveThreadPreference<Field extends ThreadField>(
  bot: BotRecord,
  field: Field,
  threadId: string,
  value: ThreadValue<Field> | undefined,
): void {
  const { [threadId]: _, ...others } = readBotPrefs(botIdOf(bot))[field] ?? {};
  saveBotPrefs(botIdOf(bot), { [field]: value === undefined ? others : { ...others, [threadId]: value } });
}

/** The model that a thread answers with, as far as it is known. */
export function threadModel(bot: BotRecord, threadId: string): string | null {
  const chosen = readBotPrefs(botIdOf(bot)).threadModels?.[threadId]?.model;
  return chosen ?? lastRuntimeModelId(threadId) ?? bot.agent?.model ?? getDefaultModel();
}

/** Takes back the model that the person chose for the thread, and answers it. */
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

export function threadExecutionTarget(bot: BotRecord, threadId: string): ExecutionTarget {
  return readBotPrefs(botIdOf(bot)).threadExecution?.[threadId] ?? { target: "cloud" };
}
