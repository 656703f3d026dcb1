import type { RuntimeToolPart } from "@shared/runtime/messages";
import { classifyApproval } from "@/lib/approvals/classify-approval";
import { refreshBotAgent } from "../../bots/refresh-agent";
import type { LiveThread } from "../../threads/live-threads";

/** Reloads the bot's description and instructions after it ran a command that changes its own setup. */
export function refreshAfterOwnSetup({ bot }: LiveThread, { tool, state }: RuntimeToolPart): void {
  const { command } = state.input ?? {};
  if (state.status !== "completed" || typeof command !== "string") return;
  if (classifyApproval(tool, [command]).kind !== "self") return;
  refreshBotAgent(bot).catch((error) => console.warn("[orvane live] could not reload the bot's own setup:", error));
}
