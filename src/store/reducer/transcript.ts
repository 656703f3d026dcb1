import type { Group } from "@/lib/records/group";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { newestLeafBelow } from "@/lib/threads/message-versions";

/**
 * The messages of a bot's current thread. A sent message is added at once as an optimistic message with a temporary id.
 * The backend's message replaces it, whether it arrives in a response or a frame, and its children (later optimistic
 * messages, early replies) are re-parented to the new id.
 */
export interface Transcript {
  readonly messages: readonly ChatMessage[];
  readonly activeLeafId: string | null;
}

const COPY_ID = "optimistic-";

/** Screenshots are large, so only this many of the newest screen messages keep their image. */
const SCREEN_PNG_KEEP = 8;

export function addMessage<Thread extends Transcript>(thread: Thread, message: ChatMessage): Thread {
  const { messages } = thread;
  if (messages.some(({ id }) => id === message.id)) return thread;
  const copy = copyOf(messages, message);
  if (copy) return renameMessage(thread, copy.id, message);
  const added = {
    ...thread,
    messages: message.kind === "screen" ? dropOldScreens([...messages, message]) : [...messages, message],
  };
  const follows = (message.parentId ?? null) === toldLeafOf(thread) || isNewVersion(messages, message);
  return follows ? showLeaf(added, message.id) : added;
}

/** Shows the branch that ends at `leafId`. Pending optimistic messages are moved to the end of that branch. */
export function showLeaf<Thread extends Transcript>(thread: Thread, leafId: string): Thread {
  const first = firstWaitingCopy(thread);
  if (!first) return { ...thread, activeLeafId: leafId };
  const messages = thread.messages.map((message) => (message === first ? { ...first, parentId: leafId } : message));
  return { ...thread, messages };
}

/** The last message of the shown branch, ignoring optimistic messages. */
export function toldLeafOf(thread: Transcript): string | null {
  const first = firstWaitingCopy(thread);
  return first ? (first.parentId ?? null) : thread.activeLeafId;
}

/** Replaces a message by id. An unknown message is ignored, because it belongs to a page that is not loaded. */
export function replaceMessage<Thread extends Transcript>(thread: Thread, message: ChatMessage): Thread {
  const { messages } = thread;
  const index = messages.findLastIndex(({ id }) => id === message.id);
  const known = messages[index];
  if (!known) return copyOf(messages, message) ? addMessage(thread, message) : thread;
  const changed = reuseUnchanged(known, message);
  return changed === known ? thread : { ...thread, messages: messages.with(index, changed) };
}

/** Removes an optimistic message and re-parents its children. */
export function removeCopy<Thread extends Transcript>(thread: Thread, sendId: string): Thread {
  const copyId = optimisticMessageId(sendId);
  const copy = thread.messages.find(({ id }) => id === copyId);
  if (!copy) return thread;
  const parentId = copy.parentId ?? null;
  return {
    ...thread,
    messages: thread.messages.filter(({ id }) => id !== copyId).map((message) => withParent(message, copyId, parentId)),
    activeLeafId: thread.activeLeafId === copyId ? parentId : thread.activeLeafId,
  };
}

/**
 * Replaces the messages with the backend's list. Preserves pending optimistic messages, at the end, and the branch that
 * the user is reading.
 */
export function refreshTranscript({ messages: shown, activeLeafId }: Transcript, told: Transcript): Transcript {
  if (told.messages.length === 0) return { messages: shown, activeLeafId };
  const copies = shown.filter(isCopy);
  const taken = new Map(told.messages.map((message) => [copyOf(copies, message)?.id, message.id]));
  const idNow = (id: string | null | undefined) => taken.get(id ?? "") ?? id ?? null;
  const waiting = copies
    .filter(({ id }) => !taken.has(id))
    .map((message) => ({ ...message, parentId: idNow(message.parentId) }));
  const messages = reuseUnchanged(shown, [...told.messages, ...waiting]);
  const refreshed = { messages, activeLeafId: idNow(activeLeafId) };
  const leafId = toldLeafOf(refreshed);
  const isThere = told.messages.some(({ id }) => id === leafId);
  const newestId = leafId && isThere ? newestLeafBelow(told.messages, leafId) : told.activeLeafId;
  return newestId ? showLeaf(refreshed, newestId) : refreshed;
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

export function optimisticMessageId(sendId: string): string {
  return COPY_ID + sendId;
}

export function isCopy(message: ChatMessage): boolean {
  return message.kind === "text" && message.sendId !== undefined && message.id === optimisticMessageId(message.sendId);
}

export function hasSendId(message: ChatMessage, sendId: string): boolean {
  return message.kind === "text" && message.sendId === sendId;
}

function firstWaitingCopy({ messages, activeLeafId }: Transcript): ChatMessage | undefined {
  const leaf = activeLeafId?.startsWith(COPY_ID) && messages.findLast(({ id }) => id === activeLeafId);
  return leaf ? messages.find(isCopy) : undefined;
}

function copyOf(messages: readonly ChatMessage[], message: ChatMessage): ChatMessage | undefined {
  if (message.kind !== "text" || message.sendId === undefined) return undefined;
  const copyId = optimisticMessageId(message.sendId);
  return messages.find(({ id }) => id === copyId);
}

function renameMessage<Thread extends Transcript>(thread: Thread, copyId: string, message: ChatMessage): Thread {
  const messages = thread.messages.map((other) =>
    other.id === copyId ? message : withParent(other, copyId, message.id),
  );
  const activeLeafId = thread.activeLeafId === copyId ? newestLeafBelow(messages, message.id) : thread.activeLeafId;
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
