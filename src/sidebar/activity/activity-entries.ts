import { stripConfettiMarker } from "@/lib/conversation/confetti";
import type { ChatMessage } from "@/lib/records/message";

/** One step of a bot, or one thing said, as a line of its log. */
export interface ActivityEntry {
  readonly id: string;
  readonly at: number;
  readonly kind: "tool" | "error" | "said" | "asked";
  readonly text: string;
  /** Of a tool: what it works on, and whether it went well; that is missing while it runs. */
  readonly detail?: string;
  readonly ok?: boolean;
}

const MOST_ENTRIES = 150;
const FAILED_STEP = "error:";

/** The newest steps of a thread, in their order. */
export function activityEntries(messages: readonly ChatMessage[]): readonly ActivityEntry[] {
  return messages.flatMap((message) => entryOf(message) ?? []).slice(-MOST_ENTRIES);
}

function entryOf(message: ChatMessage): ActivityEntry | undefined {
  const { id, at } = message;
  if (message.kind === "activity") {
    const { name, spoken, summary: detail, ok } = message.tool;
    if (name.startsWith(FAILED_STEP)) return { id, at, kind: "error", text: name.slice(FAILED_STEP.length).trim() };
    return { id, at, kind: "tool", text: spoken || name, detail, ok };
  }
  if (message.kind !== "text") return undefined;
  const text = stripConfettiMarker(message.text).replace(/\s+/g, " ").trim();
  if (!text) return undefined;
  return { id, at, kind: message.role === "user" ? "asked" : text.startsWith("⚠") ? "error" : "said", text };
}
