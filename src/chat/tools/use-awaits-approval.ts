import { useSyncExternalStore } from "react";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import type { ToolCall } from "@/lib/records/tool-call";
import { useStore } from "@/store";

const NEVER = () => () => {};

/** Whether a call has only been asked for: the person has not yet said that the bot may make it. */
export function useAwaitsApproval({ ok, input, summary }: ToolCall, botId: string | undefined): boolean {
  const store = useStore();
  const isRunning = ok === undefined;
  // A thread holds hundreds of calls that are over, and they need not listen.
  return useSyncExternalStore(isRunning ? store.subscribe : NEVER, () => {
    const bot = isRunning && store.state().bots.find(({ id }) => id === botId);
    if (!bot) return false;
    const asked = [input, summary].map(withoutSlash);
    return pendingApprovals(bot.messages).some(({ card }) => asked.includes(withoutSlash(card.subtitle)));
  });
}

/** Requests name folders and web pages with a slash at the end, calls as they were made. */
function withoutSlash(text = ""): string {
  return text.replace(/\/$/, "");
}
