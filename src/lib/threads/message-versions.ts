import { onceForEach } from "@/lib/cache/once-for-each";
import type { ChatMessage } from "@/lib/records/message";

/** The versions of one question of the person, the oldest first. Any other message has only itself. */
export function userTextSiblings(
  { messages }: { readonly messages?: readonly ChatMessage[] },
  message: ChatMessage,
): readonly ChatMessage[] {
  if (!isUserText(message)) return [message];
  const versions = messages && questionsByParent(messages).get(message.parentId ?? null);
  return (versions ?? []).toSorted((one, other) => one.at - other.at);
}

/** Every question that is drawn asks for its versions: a long thread is gone through once for all of them. */
const questionsByParent = onceForEach((messages: readonly ChatMessage[]) => {
  const questions = new Map<string | null, readonly ChatMessage[]>();
  for (const question of messages.filter(isUserText)) {
    const parentId = question.parentId ?? null;
    questions.set(parentId, [...(questions.get(parentId) ?? []), question]);
  }
  return questions;
});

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
