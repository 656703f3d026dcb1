import { type DraftAttachment, isPendingImage } from "@/lib/attachments/draft-attachment";
import type { Draft } from "./draft";
import { isOutboxChange, isTextChange, persistDraft, readStoredDraft, readStoredOutbox } from "./stored-drafts";
import { areEntriesPersisted, restoreEntries } from "./stored-entries";

/**
 * This page's drafts. Subscribers are notified at once, and changes are persisted after a short delay. Text and
 * attachments follow the edits of other windows, and an outbox item that another window has handled is removed.
 */
const drafts = new Map<string, Draft>();
/** The last persisted value of each draft that has unsaved changes. */
const lastPersisted = new Map<string, Draft>();
/** The number of user edits to each draft since the page loaded. */
const revisions = new Map<string, number>();
const listeners = new Map<string, ReadonlySet<DraftListener>>();

/** `isElsewhere` is true if another window has changed the draft. */
type DraftListener = (isElsewhere: boolean) => void;

export function readDraft(draftId: string): Draft {
  const known = drafts.get(draftId);
  if (known) return known;
  const stored = readStoredDraft(draftId);
  drafts.set(draftId, stored);
  return stored;
}

/** Updates a draft programmatically. Use `editDraft` for user edits. */
export function writeDraft(draftId: string, change: Partial<Draft>): void {
  const before = readDraft(draftId);
  drafts.set(draftId, { ...before, ...change });
  if (!lastPersisted.has(draftId)) lastPersisted.set(draftId, before);
  persistTimer ??= setTimeout(persistChanges, PERSIST_DELAY_MS);
  // Persist now, so that after a crash a sent message is not also still in the composer.
  if (change.outbox) queueMicrotask(persistChanges);
  notifyDraftListeners(draftId);
}

function notifyDraftListeners(draftId: string, isElsewhere = false): void {
  for (const changed of listeners.get(draftId) ?? []) changed(isElsewhere);
}

/** Applies a user edit. It clears `sendId`, because an edited message is no longer a retry. */
export function editDraft(draftId: string, change: Partial<Omit<Draft, "sendId" | "outbox">>): void {
  revisions.set(draftId, draftRevision(draftId) + 1);
  writeDraft(draftId, { ...change, sendId: undefined });
}

export function draftRevision(draftId: string): number {
  return revisions.get(draftId) ?? 0;
}

export function appendToDraft(draftId: string, text: string): void {
  const { text: written } = readDraft(draftId);
  editDraft(draftId, { text: [written, text].filter(Boolean).join("\n\n") });
}

export function addDraftAttachments(draftId: string, added: readonly DraftAttachment[]): void {
  if (added.length > 0) editDraft(draftId, { attachments: [...readDraft(draftId).attachments, ...added] });
}

/**
 * Replaces an attachment, or removes it if `replacement` is null, in whichever draft has it. Returns false if none
 * does.
 */
export function replaceDraftAttachment(id: string, replacement: DraftAttachment | null): boolean {
  for (const [draftId, { attachments }] of drafts) {
    if (!attachments.some((attachment) => attachment.id === id)) continue;
    const next = attachments.flatMap((attachment) => (attachment.id === id ? (replacement ?? []) : attachment));
    writeDraft(draftId, { attachments: next });
    return true;
  }
  return false;
}

export function subscribeDraft(draftId: string, changed: DraftListener): () => void {
  listeners.set(draftId, new Set(listeners.get(draftId)).add(changed));
  return () => {
    const others = new Set(listeners.get(draftId));
    others.delete(changed);
    listeners.set(draftId, others);
  };
}

/**
 * Recovers stored drafts and starts persisting changes. Await it before reading a draft. Returns the cleanup function.
 */
export async function startDraftPersistence(): Promise<() => void> {
  await restoreEntries();
  const ending = new AbortController();
  addEventListener("beforeunload", confirmUnload, { signal: ending.signal });
  addEventListener("pagehide", persistChanges, { signal: ending.signal });
  document.addEventListener("visibilitychange", persistChanges, { signal: ending.signal });
  addEventListener("storage", syncOutboxes, { signal: ending.signal });
  let following: ReturnType<typeof setTimeout> | undefined;
  const scheduleTextSync = (change: StorageEvent) => {
    if (isTextChange(change)) following ??= setTimeout(syncTexts, FOLLOW_DELAY_MS);
  };
  const syncTexts = () => {
    following = undefined;
    followOtherWindows();
  };
  addEventListener("storage", scheduleTextSync, { signal: ending.signal });
  ending.signal.addEventListener("abort", () => clearTimeout(following));
  return () => ending.abort();
}

/** Drops outbox items that another window has retried or dismissed. */
function syncOutboxes(change: StorageEvent): void {
  if (!isOutboxChange(change)) return;
  persistChanges();
  for (const [draftId, draft] of drafts) {
    if (draft.outbox.length === 0) continue;
    const stored = readStoredOutbox(draftId);
    const outbox = draft.outbox.filter((item) =>
      stored.some(({ sendId, awaitedBy }) => sendId === item.sendId && (!awaitedBy || awaitedBy === item.awaitedBy)),
    );
    if (outbox.length === draft.outbox.length) continue;
    drafts.set(draftId, { ...draft, outbox });
    notifyDraftListeners(draftId);
  }
}

/**
 * Delay before reading drafts that another window has changed. When another account signs in, many keys change in a
 * row, and only after the last change is it clear whose drafts they contain.
 */
const FOLLOW_DELAY_MS = 250;

/** Applies the edits of other windows. Without this, the next key press here would overwrite them. */
export function followOtherWindows(): void {
  for (const [draftId, draft] of drafts) {
    if (lastPersisted.has(draftId) || draft.attachments.some(isPendingImage)) continue;
    const { text, attachments } = readStoredDraft(draftId);
    const hasSameFiles = attachmentIdsKey(attachments) === attachmentIdsKey(draft.attachments);
    if (text === draft.text && hasSameFiles) continue;
    drafts.set(draftId, { ...draft, text, attachments: hasSameFiles ? draft.attachments : attachments });
    revisions.set(draftId, draftRevision(draftId) + 1);
    notifyDraftListeners(draftId, true);
  }
}

function attachmentIdsKey(attachments: readonly DraftAttachment[]): string {
  return attachments.map(({ id }) => id).join(" ");
}

/** Prompts before unload while a draft too large for localStorage is still being written to IndexedDB. */
function confirmUnload(leaving: Event): void {
  persistChanges();
  if (!areEntriesPersisted()) leaving.preventDefault();
}

/** Batches writes, so that a long text is not rewritten on every key press. */
const PERSIST_DELAY_MS = 200;
let persistTimer: ReturnType<typeof setTimeout> | undefined;

export function persistChanges(): void {
  clearTimeout(persistTimer);
  persistTimer = undefined;
  for (const [draftId, before] of lastPersisted) persistDraft(draftId, readDraft(draftId), before);
  lastPersisted.clear();
}
