import { useSyncExternalStore } from "react";

/** Something that is being attached. It outlives the screen that began it, but not the page. */
export interface Attaching {
  /** The draft that it is meant for, wherever that has moved by now. */
  readonly draftId: string;
}

const underWay = new Set<{ draftId: string }>();
/** What could not be attached and why, by draft id. */
const notices = new Map<string, string>();
const listeners = new Set<() => void>();

/** Holds a draft back while something is attached to it. Fails as the work does. */
export async function whileAttaching(draftId: string, work: (attaching: Attaching) => Promise<unknown>): Promise<void> {
  const attaching = { draftId };
  underWay.add(attaching);
  tell();
  try {
    await work(attaching);
  } finally {
    underWay.delete(attaching);
    tell();
  }
}

/** Whether the draft has to wait for something that goes with it. */
export function isAttaching(draftId: string): boolean {
  return [...underWay].some((attaching) => attaching.draftId === draftId);
}

export function useIsAttaching(draftId: string): boolean {
  return useSyncExternalStore(subscribe, () => isAttaching(draftId));
}

export function setAttachNotice(draftId: string, notice: string | null): void {
  if (notice) notices.set(draftId, notice);
  else notices.delete(draftId);
  tell();
}

export function useAttachNotice(draftId: string): string | null {
  return useSyncExternalStore(subscribe, () => notices.get(draftId) ?? null);
}

/** What is on its way to a draft, and what was said about it, follows the draft to another place. */
export function moveAttaching(fromId: string, toId: string): void {
  for (const attaching of underWay) if (attaching.draftId === fromId) attaching.draftId = toId;
  const notice = notices.get(fromId);
  if (notice) notices.set(toId, notice);
  notices.delete(fromId);
  tell();
}

function tell(): void {
  for (const changed of listeners) changed();
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}
