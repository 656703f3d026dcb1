import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ApprovalMode } from "@/lib/records/approval";
import type { Bot } from "@/lib/records/bot";
import type { BotPatch, ThreadPatch } from "./settings-patch";

/** Sends a settings patch and returns the updated bot. */
export async function writeBotSettings(bot: Bot, { confirmFullAccess, ...patch }: BotPatch): Promise<Bot> {
  const level = patch.approvalMode;
  if (level === "full" && !confirmFullAccess) throw new Error("Confirm the Full access warning before enabling it");
  const leavesCustom = level !== undefined && level !== "custom" && effectiveApprovalMode(bot) === "custom";
  if (isUnsupportedApproval(level) || leavesCustom) {
    throw new Error("This approval-level change requires the packaged desktop app");
  }
  return patchRecord(`/api/bots/${encodeURIComponent(bot.id)}`, patch);
}

export async function writeThreadSettings(
  botId: string,
  threadId: string,
  { confirmFullAccess, ...patch }: ThreadPatch,
): Promise<Bot> {
  if (patch.approvalMode === "full" && !confirmFullAccess) throw new Error("Confirm Full access for this thread first");
  if (isUnsupportedApproval(patch.approvalMode))
    throw new Error("This approval change requires the packaged desktop app");
  return patchRecord(`/api/bots/${encodeURIComponent(botId)}/tasks/${encodeURIComponent(threadId)}`, patch);
}

export async function loadBot(botId: string): Promise<Bot> {
  return (await fetchLocalApi<BotResponse>(`/api/bots/${encodeURIComponent(botId)}`)).bot;
}

interface BotResponse {
  readonly bot: Bot;
}

async function patchRecord(path: string, patch: object): Promise<Bot> {
  return (await fetchLocalApi<BotResponse>(path, { method: "PATCH", json: patch })).bot;
}

/**
 * Approval levels that only a service in the desktop app could grant. That service does not exist, so setting them
 * fails.
 */
function isUnsupportedApproval(level: ApprovalMode | undefined): boolean {
  return level === "full" || level === "custom";
}
