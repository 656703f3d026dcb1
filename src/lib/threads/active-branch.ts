import type { ChatMessage } from "@/lib/records/message";

/** The messages that lead to the active leaf, oldest first. Without a known leaf, all of them as they are stored. */
export function activeBranch(thread: {
  readonly messages?: readonly ChatMessage[];
  readonly activeLeafId?: string | null;
}): readonly ChatMessage[] {
  const { messages = [], activeLeafId } = thread;
  if (isOneLine(messages, activeLeafId)) return messages;
  const byId = new Map(messages.map((message) => [message.id, message]));
  let next = activeLeafId ? byId.get(activeLeafId) : undefined;
  if (!next) return messages;

  const branch: ChatMessage[] = [];
  while (next) {
    branch.push(next);
    byId.delete(next.id); // a circle of parents ends where it closes
    next = next.parentId ? byId.get(next.parentId) : undefined;
  }
  return branch.reverse();
}

/** Most threads have no side branches, and this is asked for every word of a reply. */
function isOneLine(messages: readonly ChatMessage[], leafId: string | null | undefined): boolean {
  let parentId: string | null = null;
  for (const message of messages) {
    if ((message.parentId ?? null) !== parentId) return false;
    parentId = message.id;
  }
  return parentId === leafId;
}
