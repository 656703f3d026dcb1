import { isApprovalMessage } from "@/lib/approvals/approval-request";
import type { ChatMessage, TextMessage } from "@/lib/records/message";

/**
 * The last reply of the latest turn. Undefined if that turn has none, such as one that has only compacted the thread.
 */
export function latestTurnReply(messages: readonly ChatMessage[]): TextMessage | undefined {
  const before = messages.findLastIndex((message) => startsTurn(message) || isCompaction(message));
  return messages.slice(before + 1).findLast(isReply);
}

export function isCompaction(message: ChatMessage): boolean {
  return message.kind === "activity" && message.tool.name === "compaction";
}

/** The last message of the latest turn. Messages that the user sent meanwhile can be listed after it. */
export function lastTurnMessage(messages: readonly ChatMessage[]): ChatMessage | undefined {
  return messages.findLast((message) => !isSteer(message));
}

/** The latest step of a running turn. Skips requests for approval, which are listed after the step that needs them. */
export function currentStep(messages: readonly ChatMessage[]): ChatMessage | undefined {
  return messages.findLast((message) => !isSteer(message) && !isApprovalMessage(message));
}

/** Whether the message started a turn, rather than joining one that was already running. */
export function startsTurn(message: ChatMessage): boolean {
  return message.role === "user" && !isSteer(message);
}

/** Whether the user sent the message while the bot was working. It can be listed after that turn's reply. */
export function isSteer(message: ChatMessage): boolean {
  return message.kind === "text" && message.steered === true;
}

function isReply(message: ChatMessage): message is TextMessage {
  return message.role === "bot" && message.kind === "text" && message.text.trim() !== "";
}
