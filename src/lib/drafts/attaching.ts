import { useSyncExternalStore } from "react";

/** An attach operation in progress. It survives unmounting the composer, but not a page reload. */
export interface Attaching {
  /** The id of the draft to attach to. It changes when the draft is moved. */
  readonly draftId: string;
}

const inProgress = new Set<{ draftId: string }>();
/** Attach error messages by draft id. */
const notices = new Map<string, string>();
const listeners = new Set<() => void>();

/** Marks the draft as attaching, which blocks sending, while `work` runs. Rethrows its error. */
export async function whileAttaching(draftId: string, work: (attaching: Attaching) => Promise<unknown>): Promise<void> {
  const attaching = { draftId };
  inProgress.add(attaching);
  notifyListeners();
  try {
    await work(attaching);
  } finally {
    inProgress.delete(attaching);
    notifyListeners();
  }
}

export function isAttaching(draftId: string): boolean {
  return [...inProgress].some((attaching) => attaching.draftId === draftId);
}

export function useIsAttaching(draftId: string): boolean {
  return useSyncExternalStore(subscribeToAttaching, () => isAttaching(draftId));
}

export function setAttachNotice(draftId: string, notice: string | null): void {
  if (notice) notices.set(draftId, notice);
  else notices.delete(draftId);
  notifyListeners();
}

export function useAttachNotice(draftId: string): string | null {
  return useSyncExternalStore(subscribeToAttaching, () => notices.get(draftId) ?? null);
}

/** Moves a draft's pending attach operations and its error message to another draft id. */
export function moveAttaching(fromId: string, toId: string): void {
  for (const attaching of inProgress) if (attaching.draftId === fromId) attaching.draftId = toId;
  const notice = notices.get(fromId);
  if (notice) notices.set(toId, notice);
  notices.delete(fromId);
  notifyListeners();
}

function notifyListeners(): void {
  for (const changed of listeners) changed();
}

function subscribeToAttaching(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}
