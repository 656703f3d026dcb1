import type { ChatMessage } from "@/lib/records/message";

/** The versions of one question of the person, the oldest first. Any other message has only itself. */
export function userTextSiblings(
  { messages }: { readonly messages?: readonly ChatMessage[] },
  message: ChatMessage,
): readonly ChatMessage[] {
  if (!isUserText(message)) return [message];
  return (messages ?? [])
    .filter((other) => isUserText(other) && (other.parentId ?? null) === (message.parentId ?? null))
    .toSorted((one, other) => one.at - other.at);
}

/** The end of the branch that goes on from a message, taking the newest version wherever there are several. */
export function newestLeafBelow(messages: readonly ChatMessage[], messageId: string): string {
  const newestChild = new Map<string, ChatMessage>();
  for (const message of messages) {
    const { parentId } = message;
    if (parentId && message.at >= (newestChild.get(parentId)?.at ?? 0)) newestChild.set(parentId, message);
  }
  let leafId = messageId;
  for (let next = newestChild.get(leafId); next; next = newestChild.get(leafId)) {
    newestChild.delete(leafId); // a circle ends where it closes
    leafId = next.id;
  }
  return leafId;
}

function isUserText(message: ChatMessage): boolean {
  return message.role === "user" && message.kind === "text";
}
