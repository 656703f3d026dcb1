import { isApprovalMessage, keepPendingApprovals } from "@/lib/approvals/approval-request";
import type { Group } from "@/lib/records/group";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { newestLeafBelow } from "@/lib/threads/message-versions";

/**
 * The messages of a bot's current thread. A sent message is added at once as an optimistic message with a temporary id.
 * The backend's message replaces it, whether it arrives in a response or a frame. The children of the optimistic
 * message, such as early replies, are re-parented to the new id.
 */
export interface Transcript {
  readonly messages: readonly ChatMessage[];
  readonly activeLeafId: string | null;
}

const OPTIMISTIC_ID_PREFIX = "optimistic-";

/** Screenshots are large, so only this many of the newest screen messages keep their image. */
const SCREEN_PNG_KEEP = 8;

export function addMessage<Thread extends Transcript>(thread: Thread, message: ChatMessage): Thread {
  const { messages } = thread;
  if (messages.some(({ id }) => id === message.id)) return thread;
  const optimistic = optimisticVersionOf(messages, message);
  if (optimistic) return replaceOptimisticMessage(thread, optimistic.id, message);
  const added = {
    ...thread,
    messages: message.kind === "screen" ? dropOldScreens([...messages, message]) : [...messages, message],
  };
  const follows = (message.parentId ?? null) === confirmedLeafOf(thread) || isNewVersion(messages, message);
  return follows ? showLeaf(added, message.id) : added;
}

/** Shows the branch that ends at `leafId`. Pending optimistic messages are moved to the end of that branch. */
export function showLeaf<Thread extends Transcript>(thread: Thread, leafId: string): Thread {
  const first = firstOptimistic(thread);
  if (!first) return { ...thread, activeLeafId: leafId };
  const messages = thread.messages.map((message) => (message === first ? { ...first, parentId: leafId } : message));
  return { ...thread, messages };
}

/** The last message of the shown branch, ignoring optimistic messages. */
export function confirmedLeafOf(thread: Transcript): string | null {
  const first = firstOptimistic(thread);
  return first ? (first.parentId ?? null) : thread.activeLeafId;
}

/** Replaces a message by id. An unknown message is ignored, because it belongs to a page that is not loaded. */
export function replaceMessage<Thread extends Transcript>(thread: Thread, message: ChatMessage): Thread {
  const { messages } = thread;
  const index = messages.findLastIndex(({ id }) => id === message.id);
  const known = messages[index];
  if (!known) return optimisticVersionOf(messages, message) ? addMessage(thread, message) : thread;
  const changed = reuseUnchanged(known, message);
  if (changed === known) return thread;
  const after = messages.with(index, changed);
  if (!isApprovalMessage(known) && !isApprovalMessage(changed)) keepPendingApprovals(messages, after);
  return { ...thread, messages: after };
}

/** Removes an optimistic message and re-parents its children. */
export function removeOptimistic<Thread extends Transcript>(thread: Thread, sendId: string): Thread {
  const optimisticId = optimisticMessageId(sendId);
  const optimistic = thread.messages.find(({ id }) => id === optimisticId);
  if (!optimistic) return thread;
  const parentId = optimistic.parentId ?? null;
  return {
    ...thread,
    messages: thread.messages
      .filter(({ id }) => id !== optimisticId)
      .map((message) => withParent(message, optimisticId, parentId)),
    activeLeafId: thread.activeLeafId === optimisticId ? parentId : thread.activeLeafId,
  };
}

/**
 * Replaces the messages with the backend's list. Preserves pending optimistic messages, at the end, and the branch that
 * the user is reading.
 */
export function refreshTranscript({ messages: shown, activeLeafId }: Transcript, server: Transcript): Transcript {
  if (server.messages.length === 0) return { messages: shown, activeLeafId };
  const optimisticMessages = shown.filter(isOptimistic);
  const taken = new Map(
    server.messages.map((message) => [optimisticVersionOf(optimisticMessages, message)?.id, message.id]),
  );
  const currentIdOf = (id: string | null | undefined) => taken.get(id ?? "") ?? id ?? null;
  const waiting = optimisticMessages
    .filter(({ id }) => !taken.has(id))
    .map((message) => ({ ...message, parentId: currentIdOf(message.parentId) }));
  const messages = reuseUnchanged(shown, [...server.messages, ...waiting]);
  const refreshed = { messages, activeLeafId: currentIdOf(activeLeafId) };
  const leafId = confirmedLeafOf(refreshed);
  const isThere = server.messages.some(({ id }) => id === leafId);
  const newestId = leafId && isThere ? newestLeafBelow(server.messages, leafId) : server.activeLeafId;
  return newestId ? showLeaf(refreshed, newestId) : refreshed;
}

/** Appends the messages that are still being sent to the backend's messages of a group. */
export function withUnsent(
  messages: readonly ChatMessage[],
  shown: readonly ChatMessage[] = [],
): readonly ChatMessage[] {
  const optimistic = shown.filter(isOptimistic);
  const sent = new Set(messages.map((message) => optimisticVersionOf(optimistic, message)));
  return [...messages, ...optimistic.filter((message) => !sent.has(message))];
}

/** Applies a transcript change to a group, whose messages are linear and have no branches. */
export function changeGroupMessages(group: Group, change: (thread: Transcript) => Transcript): Group {
  const { messages = [] } = group;
  const changed = change({ messages, activeLeafId: null });
  return changed.messages === messages ? group : { ...group, messages: changed.messages };
}

export function optimisticUserMessage(
  fields: Pick<TextMessage, "text" | "parentId" | "replyToId" | "channelMode" | "steered"> & {
    readonly sendId: string;
  },
): TextMessage {
  return { ...fields, id: optimisticMessageId(fields.sendId), role: "user", kind: "text", at: Date.now() };
}

function optimisticMessageId(sendId: string): string {
  return OPTIMISTIC_ID_PREFIX + sendId;
}

export function isOptimistic(message: ChatMessage): boolean {
  return message.kind === "text" && message.sendId !== undefined && message.id === optimisticMessageId(message.sendId);
}

export function hasSendId(message: ChatMessage, sendId: string): boolean {
  return message.kind === "text" && message.sendId === sendId;
}

function firstOptimistic({ messages, activeLeafId }: Transcript): ChatMessage | undefined {
  const leaf = activeLeafId?.startsWith(OPTIMISTIC_ID_PREFIX) && messages.findLast(({ id }) => id === activeLeafId);
  return leaf ? messages.find(isOptimistic) : undefined;
}

function optimisticVersionOf(messages: readonly ChatMessage[], message: ChatMessage): ChatMessage | undefined {
  if (message.kind !== "text" || message.sendId === undefined) return undefined;
  const optimisticId = optimisticMessageId(message.sendId);
  return messages.find(({ id }) => id === optimisticId);
}

function replaceOptimisticMessage<Thread extends Transcript>(
  thread: Thread,
  optimisticId: string,
  message: ChatMessage,
): Thread {
  const messages = thread.messages.map((other) =>
    other.id === optimisticId ? message : withParent(other, optimisticId, message.id),
  );
  const activeLeafId =
    thread.activeLeafId === optimisticId ? newestLeafBelow(messages, message.id) : thread.activeLeafId;
  return { ...thread, messages, activeLeafId };
}

function withParent(message: ChatMessage, from: string | null | undefined, to: string | null | undefined): ChatMessage {
  return message.parentId === from && from !== to ? { ...message, parentId: to } : message;
}

/** Whether this is an edit: a user message with the same parent as another. The view switches to its branch. */
function isNewVersion(messages: readonly ChatMessage[], message: ChatMessage): boolean {
  const isQuestion = (candidate: ChatMessage) => candidate.role === "user" && candidate.kind === "text";
  return (
    isQuestion(message) &&
    messages.some((other) => isQuestion(other) && (other.parentId ?? null) === (message.parentId ?? null))
  );
}

function dropOldScreens(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const pictured = messages.filter((message) => message.kind === "screen" && message.png !== undefined);
  const old = new Set(pictured.slice(0, -SCREEN_PNG_KEEP));
  if (old.size === 0) return messages;
  return messages.map((message) => (old.has(message) ? { ...message, png: undefined } : message));
}
