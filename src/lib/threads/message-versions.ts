import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import type { ChatMessage } from "@/lib/records/message";
import { activeBranch } from "./active-branch";

/** All edited versions of a user message, oldest first. Any other message is its own only version. */
export function userTextSiblings(
  { messages }: { readonly messages?: readonly ChatMessage[] },
  message: ChatMessage,
): readonly ChatMessage[] {
  if (!isUserText(message)) return [message];
  const versions = messages && questionsByParent(messages).get(message.parentId ?? null);
  return (versions ?? []).toSorted((one, other) => one.at - other.at);
}

/** Whether the shown branch has a message of which there is a newer version. */
export function isEarlierVersionShown(thread: Parameters<typeof activeBranch>[0]): boolean {
  return activeBranch(thread).some((message) => userTextSiblings(thread, message).at(-1)?.id !== message.id);
}

/** The user's messages by parent id. Memoised, because every rendered user message looks up its versions. */
const questionsByParent = memoizeByIdentity((messages: readonly ChatMessage[]) => {
  const questions = new Map<string | null, readonly ChatMessage[]>();
  for (const question of messages.filter(isUserText)) {
    const parentId = question.parentId ?? null;
    questions.set(parentId, [...(questions.get(parentId) ?? []), question]);
  }
  return questions;
});

/** The leaf reached from a message by following the newest child at each step. */
export function newestLeafBelow(messages: readonly ChatMessage[], messageId: string): string {
  const newestChild = new Map<string, ChatMessage>();
  for (const message of messages) {
    const { parentId } = message;
    if (parentId && message.at >= (newestChild.get(parentId)?.at ?? 0)) newestChild.set(parentId, message);
  }
  let leafId = messageId;
  for (let next = newestChild.get(leafId); next; next = newestChild.get(leafId)) {
    newestChild.delete(leafId); // prevents an endless loop if parent ids form a cycle
    leafId = next.id;
  }
  return leafId;
}

function isUserText(message: ChatMessage): boolean {
  return message.role === "user" && message.kind === "text";
}
