import type { DraftAttachment } from "@/lib/attachments/draft-attachment";
import type { Draft } from "./draft";
import { isOutboxChange, keepDraft, readKeptDraft, readKeptOutbox } from "./kept-drafts";
import { areEntriesKept, restoreEntries } from "./kept-entries";

/**
 * The drafts of the page. Each change is seen at once by whoever shows the draft, and kept a moment later; what another
 * window writes is seen after a reload, but an unsent message that it has dealt with goes at once.
 */
const drafts = new Map<string, Draft>();
/** The drafts that have changed since they were kept, as they were then. */
const keptBefore = new Map<string, Draft>();
/** How often the person has changed a draft since the page began. */
const revisions = new Map<string, number>();
const listeners = new Map<string, ReadonlySet<() => void>>();

export function readDraft(draftId: string): Draft {
  const known = drafts.get(draftId);
  if (known) return known;
  const kept = readKeptDraft(draftId);
  drafts.set(draftId, kept);
  return kept;
}

/** Changes a draft by itself. What the person does to it goes through `editDraft`. */
export function writeDraft(draftId: string, change: Partial<Draft>): void {
  const before = readDraft(draftId);
  drafts.set(draftId, { ...before, ...change });
  if (!keptBefore.has(draftId)) keptBefore.set(draftId, before);
  keeping ??= setTimeout(keepChanges, KEEPS_AFTER_MS);
  // After a crash, a message that is on its way must not stand in the box as well.
  if (change.outbox) queueMicrotask(keepChanges);
  tell(draftId);
}

function tell(draftId: string): void {
  for (const changed of listeners.get(draftId) ?? []) changed();
}

/** Changes a draft for the person: from then on it is another message than the one that may have come back. */
export function editDraft(draftId: string, change: Partial<Omit<Draft, "sendId" | "outbox">>): void {
  revisions.set(draftId, draftRevision(draftId) + 1);
  writeDraft(draftId, { ...change, sendId: undefined });
}

export function draftRevision(draftId: string): number {
  return revisions.get(draftId) ?? 0;
}

/** Puts a text under what is already written there, for the person to read and send. */
export function appendToDraft(draftId: string, text: string): void {
  const { text: written } = readDraft(draftId);
  editDraft(draftId, { text: [written, text].filter(Boolean).join("\n\n") });
}

export function addDraftAttachments(draftId: string, added: readonly DraftAttachment[]): void {
  if (added.length > 0) editDraft(draftId, { attachments: [...readDraft(draftId).attachments, ...added] });
}

/** Puts another attachment, or none, in the place of one, wherever its draft has moved. Answers whether it was there. */
export function replaceDraftAttachment(id: string, replacement: DraftAttachment | null): boolean {
  for (const [draftId, { attachments }] of drafts) {
    if (!attachments.some((attachment) => attachment.id === id)) continue;
    const next = attachments.flatMap((attachment) => (attachment.id === id ? (replacement ?? []) : attachment));
    writeDraft(draftId, { attachments: next });
    return true;
  }
  return false;
}

/** Calls back at each change of the draft, until the answer is called. */
export function subscribeDraft(draftId: string, changed: () => void): () => void {
  listeners.set(draftId, new Set(listeners.get(draftId)).add(changed));
  return () => {
    const others = new Set(listeners.get(draftId));
    others.delete(changed);
    listeners.set(draftId, others);
  };
}

/** Finds what was last written, also before a crash. To be awaited before any draft is read; answers the way to stop. */
export async function keepDrafts(): Promise<() => void> {
  await restoreEntries();
  const ending = new AbortController();
  addEventListener("beforeunload", askBeforeLosing, { signal: ending.signal });
  addEventListener("pagehide", keepChanges, { signal: ending.signal });
  document.addEventListener("visibilitychange", keepChanges, { signal: ending.signal });
  addEventListener("storage", followOutboxes, { signal: ending.signal });
  return () => ending.abort();
}

/** A message that another window has sent again, or dismissed, is no longer this one's to send. */
function followOutboxes(change: StorageEvent): void {
  if (!isOutboxChange(change)) return;
  keepChanges();
  for (const [draftId, draft] of drafts) {
    if (draft.outbox.length === 0) continue;
    const kept = readKeptOutbox(draftId);
    const outbox = draft.outbox.filter((item) =>
      kept.some(({ sendId, awaitedBy }) => sendId === item.sendId && (!awaitedBy || awaitedBy === item.awaitedBy)),
    );
    if (outbox.length === draft.outbox.length) continue;
    drafts.set(draftId, { ...draft, outbox });
    tell(draftId);
  }
}

/** What is too large for browser storage needs a moment to reach the database, and a page that ends does not wait. */
function askBeforeLosing(leaving: Event): void {
  keepChanges();
  if (!areEntriesKept()) leaving.preventDefault();
}

/** Not at each key: a long text would be written over and over. */
const KEEPS_AFTER_MS = 200;
let keeping: ReturnType<typeof setTimeout> | undefined;

function keepChanges(): void {
  clearTimeout(keeping);
  keeping = undefined;
  for (const [draftId, before] of keptBefore) keepDraft(draftId, readDraft(draftId), before);
  keptBefore.clear();
}
