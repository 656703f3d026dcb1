import type { RuntimeToolPart } from "@shared/runtime/messages";
import { classifyApproval } from "@/lib/approvals/classify-approval";
import { refreshBotAgent } from "../../bots/refresh-agent";
import { refreshAutomations } from "../../routines/automations";
import type { LiveThread } from "../../threads/live-threads";

/**
 * Reloads the bot's description, instructions and routines after it ran a command that changes its own setup. A routine
 * that is not known here could run and wait for the user unseen.
 */
export function refreshAfterOwnSetup({ bot }: LiveThread, { tool, state }: RuntimeToolPart): void {
  const { command } = state.input ?? {};
  if (state.status !== "completed" || typeof command !== "string") return;
  if (classifyApproval(tool, [command]).kind !== "self") return;
  Promise.all([refreshBotAgent(bot), refreshAutomations([bot])]).catch((error) =>
    console.warn("[orvane live] could not reload the bot's own setup:", error),
  );
}
