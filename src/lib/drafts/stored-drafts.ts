import { z } from "zod";
import { isPendingImage, parseStoredAttachments } from "@/lib/attachments/draft-attachment";
import type { StoredKey } from "@/lib/storage/stored-keys";
import { type Draft, EMPTY_DRAFT, type OutboxItem } from "./draft";
import { OUTBOX_KEY, readEntry, writeEntry } from "./stored-entries";

/** Each localStorage key holds an object that maps draft ids to one field of the draft. */
const KEYS = {
  text: "vym-drafts",
  attachments: "vym-draft-attachments",
  replyToId: "vym-draft-replies",
  channelMode: "vym-draft-channel-modes",
  sendId: "vym-draft-send-ids",
  outbox: OUTBOX_KEY,
} satisfies Record<keyof Draft, StoredKey>;

const text = z.string().optional().catch(undefined);

const outboxItem = z.object({
  sendId: z.string(),
  text: z.string(),
  requestText: z.string(),
  replyToId: text,
  threadId: z.string(),
  channelMode: z.enum(["chat", "goal"]),
  sentAt: z.number(),
  awaitedBy: text,
});

export function readStoredDraft(draftId: string): Draft {
  return {
    text: text.parse(readEntry(KEYS.text, draftId)) ?? "",
    attachments: parseStoredAttachments(readEntry(KEYS.attachments, draftId)),
    replyToId: text.parse(readEntry(KEYS.replyToId, draftId)),
    channelMode: readEntry(KEYS.channelMode, draftId) === "goal" ? "goal" : "chat",
    sendId: text.parse(readEntry(KEYS.sendId, draftId)),
    outbox: readStoredOutbox(draftId),
  };
}

/**
 * Persists the fields that differ from `before`. A crash can fall between two writes, so a message that moves between
 * text and outbox is written to its new place first.
 */
export function persistDraft(draftId: string, draft: Draft, before: Draft): void {
  const isSent = draft.outbox.length > before.outbox.length;
  if (isSent) persistOutbox(draftId, draft.outbox, before.outbox);
  if (draft.text !== before.text) writeEntry(KEYS.text, draftId, draft.text || undefined);
  if (draft.attachments !== before.attachments) {
    writeEntry(
      KEYS.attachments,
      draftId,
      undefinedIfEmpty(draft.attachments.filter((attachment) => !isPendingImage(attachment))),
    );
  }
  if (draft.replyToId !== before.replyToId) writeEntry(KEYS.replyToId, draftId, draft.replyToId);
  if (draft.channelMode !== before.channelMode) {
    writeEntry(
      KEYS.channelMode,
      draftId,
      draft.channelMode === EMPTY_DRAFT.channelMode ? undefined : draft.channelMode,
    );
  }
  if (draft.sendId !== before.sendId) writeEntry(KEYS.sendId, draftId, draft.sendId);
  if (!isSent && draft.outbox !== before.outbox) persistOutbox(draftId, draft.outbox, before.outbox);
}

export function isOutboxChange({ key }: StorageEvent): boolean {
  return key === KEYS.outbox;
}

export function isTextChange({ key }: StorageEvent): boolean {
  return key === KEYS.text || key === KEYS.attachments;
}

export function readStoredOutbox(draftId: string): readonly OutboxItem[] {
  const outbox = readEntry(KEYS.outbox, draftId);
  return Array.isArray(outbox) ? outbox.flatMap((item) => outboxItem.safeParse(item).data ?? []) : [];
}

/** Persists the outbox, preserving items that other windows have added. */
function persistOutbox(draftId: string, outbox: readonly OutboxItem[], before: readonly OutboxItem[]): void {
  const known = new Set([...before, ...outbox].map(({ sendId }) => sendId));
  const others = readStoredOutbox(draftId).filter(({ sendId }) => !known.has(sendId));
  writeEntry(KEYS.outbox, draftId, undefinedIfEmpty([...others, ...outbox]));
}

function undefinedIfEmpty<Item>(items: readonly Item[]): readonly Item[] | undefined {
  return items.length > 0 ? items : undefined;
}
