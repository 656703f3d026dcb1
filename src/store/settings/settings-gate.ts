import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import type { Bot } from "@/lib/records/bot";
import type { BotSettingsWriter } from "./bot-settings-writer";
import type { ThreadSettingsQueue } from "./thread-settings-queue";

/**
 * Resolves once the settings that the user saw when starting the work are saved. Rejects if the backend ended up with a
 * different approval level or model.
 */
export async function ensureSettingsSaved(
  { botSettings, threadSettings }: { botSettings: BotSettingsWriter; threadSettings: ThreadSettingsQueue },
  bots: readonly Bot[],
  threadId?: string,
): Promise<void> {
  const botIds = bots.map(({ id }) => id);
  const [saved] = await Promise.all([
    Promise.all(botIds.map((id) => botSettings.flush(id))),
    threadSettings.waitUntilSaved(botIds, threadId),
  ]);
  for (const [index, bot] of bots.entries()) {
    const savedBot = saved[index];
    if (savedBot && !hasSameRunSettings(savedBot, bot)) {
      throw new Error("The approval level or model could not be saved, so this work was not started");
    }
  }
  await threadSettings.waitUntilSaved([], threadId); // a newer change may have been queued in the meantime
}

function hasSameRunSettings(one: Bot, other: Bot): boolean {
  const [model, otherModel] = [one.modelSelection, other.modelSelection];
  return (
    effectiveApprovalMode(one) === effectiveApprovalMode(other) &&
    model.instanceId === otherModel.instanceId &&
    model.model === otherModel.model &&
    model.effort === otherModel.effort &&
    model.variant === otherModel.variant
  );
}
