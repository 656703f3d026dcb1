import { useSyncExternalStore } from "react";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { changesFiles } from "@/lib/approvals/classify-approval";
import type { ApprovalCard } from "@/lib/records/card";
import type { ToolCall } from "@/lib/records/tool-call";
import { toolIcon } from "@/lib/tools/tool-icon";
import { useStore } from "@/store";

const NEVER = () => () => {};

/** Whether a call has only been asked for: the person has not yet said that the bot may make it. */
export function useAwaitsApproval(call: ToolCall, botId: string | undefined): boolean {
  const store = useStore();
  const isRunning = call.ok === undefined;
  // A thread holds hundreds of calls that are over, and they need not listen.
  return useSyncExternalStore(isRunning ? store.subscribe : NEVER, () => {
    const bot = isRunning && store.state().bots.find(({ id }) => id === botId);
    return bot ? pendingApprovals(bot.messages).some(({ card }) => asksFor(card, call)) : false;
  });
}

/** A request does not name its call. One for a command has the same words; of others, only the tool may be known. */
function asksFor({ tool, subtitle }: ApprovalCard, { name, input, summary }: ToolCall): boolean {
  if ([input, summary].map(withoutSlash).includes(withoutSlash(subtitle))) return true;
  return changesFiles(name) ? changesFiles(tool) : tool === name && toolIcon(name) !== "terminal";
}

/** Requests name folders and web pages with a slash at the end, calls as they were made. */
function withoutSlash(text = ""): string {
  return text.replace(/\/$/, "");
}
