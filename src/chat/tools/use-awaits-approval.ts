import { useSyncExternalStore } from "react";
import { pendingApprovals } from "@/lib/approvals/approval-request";
import { isFileEditTool } from "@/lib/approvals/classify-approval";
import type { ApprovalCard } from "@/lib/records/card";
import type { ToolCall } from "@/lib/records/tool-call";
import { toolIcon } from "@/lib/tools/tool-icon";
import { useStore } from "@/store";
import type { HtmlShowContext } from "./show/html-show-frame";

const NEVER = () => () => {};

/** Whether a running call is blocked on the user's approval. */
export function useAwaitsApproval(call: ToolCall, context: HtmlShowContext | undefined): boolean {
  const store = useStore();
  const isRunning = call.ok === undefined;
  // Finished calls do not subscribe to the store, because a thread has hundreds of them.
  return useSyncExternalStore(isRunning ? store.subscribe : NEVER, () => {
    if (!isRunning || !context) return false;
    const { bots, groups } = store.state();
    const owner =
      context.kind === "bot"
        ? bots.find(({ id }) => id === context.botId)
        : groups.find(({ id }) => id === context.groupId);
    return pendingApprovals(owner?.messages ?? []).some(({ card }) => matchesCall(card, call));
  });
}

/** Approval requests carry no call id. Commands are matched by their text, other calls also by their tool. */
function matchesCall({ tool, subtitle }: ApprovalCard, { name, input, summary }: ToolCall): boolean {
  if ([input, summary].map(withoutSlash).includes(withoutSlash(subtitle))) return true;
  return isFileEditTool(name) ? isFileEditTool(tool) : tool === name && toolIcon(name) !== "terminal";
}

/** Removes a trailing slash: approval requests add one to folders and URLs, which the call may lack. */
function withoutSlash(text = ""): string {
  return text.replace(/\/$/, "");
}
