import type { ChatMessage } from "@/lib/records/message";

/** The messages that lead to the active leaf, oldest first. Without a known leaf, all of them as they are stored. */
export function activeBranch(thread: {
  readonly messages?: readonly ChatMessage[];
  readonly activeLeafId?: string | null;
}): readonly ChatMessage[] {
  const messages = thread.messages ?? [];
  const branch: ChatMessage[] = [];
  const isTaken = new Uint8Array(messages.length); // a circle of parents ends where it closes
  let index = indexBefore(messages, messages.length, thread.activeLeafId);
  while (index >= 0 && !isTaken[index]) {
    const message = messages[index];
    if (!message) break;
    isTaken[index] = 1;
    branch.push(message);
    index = indexBefore(messages, index, message.parentId);
  }
  return branch.length > 0 ? branch.reverse() : messages;
}

/** A parent nearly always stands right before its child: this runs for every word of a reply. */
function indexBefore(messages: readonly ChatMessage[], index: number, id: string | null | undefined): number {
  if (!id) return -1;
  return messages[index - 1]?.id === id ? index - 1 : messages.findLastIndex((message) => message.id === id);
}
