import type { ChatMessage } from "@/lib/records/message";

/** The messages that lead to the active leaf, oldest first. Without a known leaf, all of them as they are stored. */
export function activeBranch(thread: {
  readonly messages?: readonly ChatMessage[];
  readonly activeLeafId?: string | null;
}): readonly ChatMessage[] {
  const messages = thread.messages ?? [];
  const byId = new Map(messages.map((message) => [message.id, message]));
  let next = thread.activeLeafId ? byId.get(thread.activeLeafId) : undefined;
  if (!next) return messages;

  const branch: ChatMessage[] = [];
  while (next) {
    branch.push(next);
    byId.delete(next.id); // a circle of parents ends where it closes
    next = next.parentId ? byId.get(next.parentId) : undefined;
  }
  return branch.reverse();
}
