import type { ChatMessage } from "@/lib/records/message";
import type { Draft, OutboxItem } from "./draft";
import { draftRevision, editDraft, readDraft, writeDraft } from "./drafts";

/** A draft that has been sent, with all that it takes to bring it back. */
export interface OutboxRecord {
  readonly draftId: string;
  readonly draft: Draft;
  readonly revision: number;
  readonly item: OutboxItem;
}

/** Tells the messages that this page waits for from those that an earlier one left behind. */
const THIS_PAGE = crypto.randomUUID();

/** Empties the box for the next message. Until it is settled, the sent one is kept. */
export function sendOffDraft(draftId: string, threadId: string, requestText: string): OutboxRecord {
  const draft = readDraft(draftId);
  const { text, replyToId, channelMode, sendId = crypto.randomUUID(), outbox } = draft;
  const item = {
    sendId,
    text,
    requestText,
    replyToId,
    threadId,
    channelMode,
    sentAt: Date.now(),
    awaitedBy: THIS_PAGE,
  };
  writeDraft(draftId, {
    text: "",
    attachments: [],
    replyToId: undefined,
    channelMode: "chat",
    sendId: undefined,
    outbox: [...outbox, item],
  });
  return { draftId, draft, revision: draftRevision(draftId), item };
}

/** Puts a message that was not sent back into its box, or above it where the person has written on. */
export function restoreSentMessage({ draftId, draft, revision, item }: OutboxRecord): "outbox" | "restored" {
  if (draftRevision(draftId) !== revision) {
    // Another window may have taken it for one that an earlier page left behind, and dismissed it.
    const { outbox } = readDraft(draftId);
    if (!outbox.some(({ sendId }) => sendId === item.sendId)) writeDraft(draftId, { outbox: [...outbox, item] });
    awaitOutboxItem(draftId, item.sendId, false);
    return "outbox";
  }
  const { text, attachments, replyToId, channelMode } = draft;
  editDraft(draftId, { text, attachments, replyToId, channelMode });
  writeDraft(draftId, { sendId: item.sendId });
  removeOutboxItem(draftId, item.sendId);
  return "restored";
}

export function removeOutboxItem(draftId: string, sendId: string): void {
  const { outbox } = readDraft(draftId);
  writeDraft(draftId, { outbox: outbox.filter((item) => item.sendId !== sendId) });
}

/** The message is on its way again, or has failed. */
export function awaitOutboxItem(draftId: string, sendId: string, isAwaited: boolean): void {
  const outbox = readDraft(draftId).outbox.map((item) =>
    item.sendId === sendId ? { ...item, awaitedBy: isAwaited ? THIS_PAGE : undefined } : item,
  );
  writeDraft(draftId, { outbox });
}

/** Whether this page will learn what becomes of the message. */
export function isAwaitedHere({ awaitedBy }: OutboxItem): boolean {
  return awaitedBy === THIS_PAGE;
}

/**
 * What the person must be told of. A message that an earlier page had on its way when it ended may have arrived; then
 * it stands in the thread.
 */
export function unsentMessages(
  outbox: readonly OutboxItem[],
  messages: readonly ChatMessage[],
): { readonly unsent: readonly OutboxItem[]; readonly arrived: readonly OutboxItem[] } {
  const left = outbox.filter((item) => !isAwaitedHere(item));
  const arrived = left.filter((item) => item.awaitedBy && messages.some((message) => isSame(item, message)));
  return { unsent: left.filter((item) => !arrived.includes(item)), arrived };
}

function isSame({ sendId, requestText, sentAt }: OutboxItem, message: ChatMessage): boolean {
  if (message.kind !== "text" || message.role !== "user") return false;
  return message.sendId === sendId || (message.text === requestText && message.at >= sentAt);
}
