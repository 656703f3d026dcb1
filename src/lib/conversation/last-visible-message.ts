import type { ChatMessage } from "@/lib/records/message";

/** The last message other than digests and compaction records, which say nothing about what the bot is doing. */
export function lastVisibleMessage(messages: readonly ChatMessage[] = []): ChatMessage | undefined {
  return messages.findLast(({ kind }) => kind !== "digest" && kind !== "compaction");
}
