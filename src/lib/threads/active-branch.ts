import type { ChatMessage } from "@/lib/records/message";

/** The messages from the root to the active leaf. If the leaf is unknown, returns all messages in stored order. */
export function activeBranch(thread: {
  readonly messages?: readonly ChatMessage[];
  readonly activeLeafId?: string | null;
}): readonly ChatMessage[] {
  const { messages = [], activeLeafId } = thread;
  if (isLinear(messages, activeLeafId)) return messages;
  const byId = new Map(messages.map((message) => [message.id, message]));
  let next = activeLeafId ? byId.get(activeLeafId) : undefined;
  if (!next) return messages;

  const branch: ChatMessage[] = [];
  while (next) {
    branch.push(next);
    byId.delete(next.id); // prevents an endless loop if parent ids form a cycle
    next = next.parentId ? byId.get(next.parentId) : undefined;
  }
  return branch.reverse();
}

/** Caches the messages of threads that had no side branches at the last check. The key is a thread's first message. */
const linearThreads = new WeakMap<ChatMessage, readonly ChatMessage[]>();

/**
 * Whether the thread has no side branches, like most threads. This runs for every streamed word, so it skips the
 * messages before the first one that has changed since the last check.
 */
function isLinear(messages: readonly ChatMessage[], leafId: string | null | undefined): boolean {
  const [first] = messages;
  const known = first && linearThreads.get(first);
  if (known === messages) return messages.at(-1)?.id === leafId;
  let index = 0;
  if (known) while (index < messages.length && messages[index] === known[index]) index += 1;
  let parentId = messages[index - 1]?.id ?? null;
  for (const message of messages.slice(index)) {
    if ((message.parentId ?? null) !== parentId) return false;
    parentId = message.id;
  }
  if (first) linearThreads.set(first, messages);
  return parentId === leafId;
}
