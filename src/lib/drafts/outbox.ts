import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { withoutPromptMarks } from "@/lib/attachments/paste";
import type { ChatMessage } from "@/lib/records/message";
import type { Draft, OutboxItem } from "./draft";
import { draftRevision, editDraft, readDraft, writeDraft } from "./drafts";
import { holdPageLock, THIS_PAGE } from "./open-pages";

/** A submitted draft, with everything needed to restore it if the send fails. */
export interface OutboxRecord {
  readonly draftId: string;
  readonly draft: Draft;
  readonly revision: number;
  readonly item: OutboxItem;
}

/** Clears the draft and moves its message to the outbox, where it stays until the send settles. */
export function moveDraftToOutbox(draftId: string, threadId: string, requestText: string): OutboxRecord {
  holdPageLock();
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

export type UntypedMessage = Pick<OutboxItem, "threadId" | "text" | "requestText" | "replyToId">;

/** Adds a message that the user did not type in the message box, such as a call's transcript. */
export function addToOutbox(draftId: string, message: UntypedMessage): OutboxItem {
  holdPageLock();
  const { channelMode, outbox } = readDraft(draftId);
  const item = { ...message, sendId: crypto.randomUUID(), channelMode, sentAt: Date.now(), awaitedBy: THIS_PAGE };
  writeDraft(draftId, { outbox: [...outbox, item] });
  return item;
}

/** Restores a failed message to the draft, or leaves it in the outbox if the user has edited the draft since. */
export function restoreSentMessage({ draftId, draft, revision, item }: OutboxRecord): "outbox" | "restored" {
  if (draftRevision(draftId) !== revision) {
    // Another window may have mistaken the item for a leftover of a closed page and dismissed it.
    const { outbox } = readDraft(draftId);
    if (!outbox.some(({ sendId }) => sendId === item.sendId)) writeDraft(draftId, { outbox: [...outbox, item] });
    setOutboxItemAwaited(draftId, item.sendId, false);
    return "outbox";
  }
  const { text, attachments, replyToId, channelMode } = draft;
  editDraft(draftId, { text, attachments, replyToId, channelMode });
  writeDraft(draftId, { sendId: item.sendId });
  removeOutboxItem(draftId, item.sendId);
  return "restored";
}

/**
 * A message that was removed from its thread before any bot had received it, for example because the user pressed Stop.
 * `text` is the text as sent, including attachments.
 */
export type UnsentMessage = Pick<OutboxItem, "threadId" | "text" | "replyToId">;

/**
 * Returns an unsent message to the composer, above any text typed since. A message with attachments or pasted texts
 * goes to the outbox instead.
 */
export function returnToDraft(draftId: string, { threadId, text, replyToId }: UnsentMessage): void {
  const { display, images, files } = extractAttachmentTags(text);
  const shown = withoutPromptMarks(display);
  const hasAttachments = images.length + files.length > 0 || shown !== display;
  const draft = readDraft(draftId);
  if (!hasAttachments) {
    const texts = [text, draft.text].filter(Boolean);
    editDraft(draftId, { text: texts.join("\n\n"), replyToId: draft.replyToId ?? replyToId });
  }
  const sendId = crypto.randomUUID();
  const fields = { sendId, threadId, replyToId, channelMode: draft.channelMode, sentAt: Date.now() };
  const returned = hasAttachments ? [{ ...fields, text: shown, requestText: text }] : [];
  // Changing the outbox persists the draft immediately. This is needed because no other copy of the message exists now.
  writeDraft(draftId, { outbox: [...returned, ...draft.outbox] });
}

export function removeOutboxItem(draftId: string, sendId: string): void {
  const { outbox } = readDraft(draftId);
  writeDraft(draftId, { outbox: outbox.filter((item) => item.sendId !== sendId) });
}

/** Marks an outbox item as awaiting this page's request, or as failed. */
export function setOutboxItemAwaited(draftId: string, sendId: string, isAwaited: boolean): void {
  holdPageLock();
  const outbox = readDraft(draftId).outbox.map((item) =>
    item.sendId === sendId ? { ...item, awaitedBy: isAwaited ? THIS_PAGE : undefined } : item,
  );
  writeDraft(draftId, { outbox });
}

/** Whether this page is waiting for the response to the send. */
export function isAwaitedHere({ awaitedBy }: OutboxItem): boolean {
  return awaitedBy === THIS_PAGE;
}

/**
 * Divides the outbox into messages that have arrived and those that were not sent. Messages for which this page still
 * awaits a response are left out. A message from a page that has closed counts as arrived if the thread contains it.
 */
export function unsentMessages(
  outbox: readonly OutboxItem[],
  messages: readonly ChatMessage[],
): { readonly unsent: readonly OutboxItem[]; readonly arrived: readonly OutboxItem[] } {
  const left = outbox.filter((item) => !isAwaitedHere(item));
  const arrived = left.filter((item) => item.awaitedBy && messages.some((message) => isDeliveredAs(item, message)));
  return { unsent: left.filter((item) => !arrived.includes(item)), arrived };
}

function isDeliveredAs({ sendId, requestText, sentAt }: OutboxItem, message: ChatMessage): boolean {
  if (message.kind !== "text" || message.role !== "user") return false;
  return message.sendId === sendId || (message.text === requestText && message.at >= sentAt);
}
