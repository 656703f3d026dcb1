import { textWithPeerName } from "@/lib/conversation/peer-message";
import { readableText } from "@/lib/conversation/readable-text";
import type { ChatMessage } from "@/lib/records/message";
import { callStatusLabel } from "@/lib/tools/current-activity";
import { toolCallSummary } from "@/lib/tools/tool-label";

/** One line of the activity log: a tool call, an error or a message. */
export interface ActivityEntry {
  readonly id: string;
  readonly at: number;
  readonly kind: "tool" | "error" | "said" | "asked";
  readonly text: string;
  /** The summary of a tool call. `ok` is the call's outcome, undefined while it runs. */
  readonly detail?: string;
  readonly ok?: boolean;
}

const ACTIVITY_ENTRY_LIMIT = 150;
const FAILED_STEP = "error:";

/** A thread's most recent log entries, oldest first. */
export function activityEntries(messages: readonly ChatMessage[]): readonly ActivityEntry[] {
  return messages.flatMap((message) => toActivityEntry(message) ?? []).slice(-ACTIVITY_ENTRY_LIMIT);
}

function toActivityEntry(message: ChatMessage): ActivityEntry | undefined {
  const { id, at } = message;
  if (message.kind === "activity") {
    const { name, ok } = message.tool;
    if (name.startsWith(FAILED_STEP)) return { id, at, kind: "error", text: name.slice(FAILED_STEP.length).trim() };
    return { id, at, kind: "tool", text: callStatusLabel(message.tool), detail: toolCallSummary(message.tool), ok };
  }
  if (message.kind !== "text") return undefined;
  const text = readableText(textWithPeerName(message)).replace(/\s+/g, " ").trim();
  if (!text) return undefined;
  return { id, at, kind: message.role === "user" ? "asked" : text.startsWith("⚠") ? "error" : "said", text };
}
