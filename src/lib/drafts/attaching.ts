import { useSyncExternalStore } from "react";
import { isPending } from "@/lib/attachments/draft-attachment";
import { readDraft } from "./drafts";

/** What is going on about a draft's attachments. It outlives the screen that began it, but not the page. */
export interface Attaching {
  /** How many files are on their way. */
  readonly uploads: number;
  /** What could not be attached, and why. */
  readonly notice: string | null;
}

const IDLE: Attaching = { uploads: 0, notice: null };
const states = new Map<string, Attaching>();
const listeners = new Set<() => void>();

/** Holds a draft back while something is attached to it. Fails as the work does. */
export async function whileAttaching<Value>(draftId: string, work: () => Promise<Value>): Promise<Value> {
  change(draftId, ({ uploads }) => ({ uploads: uploads + 1 }));
  try {
    return await work();
  } finally {
    change(draftId, ({ uploads }) => ({ uploads: uploads - 1 }));
  }
}

export function setAttachNotice(draftId: string, notice: string | null): void {
  change(draftId, () => ({ notice }));
}

export function readAttaching(draftId: string): Attaching {
  return states.get(draftId) ?? IDLE;
}

/** Whether the draft has to wait for something that goes with it. A picture stays on its way when its draft moves. */
export function isAttaching(draftId: string): boolean {
  return readAttaching(draftId).uploads > 0 || readDraft(draftId).attachments.some(isPending);
}

export function useAttaching(draftId: string): Attaching {
  return useSyncExternalStore(subscribe, () => readAttaching(draftId));
}

function change(draftId: string, part: (before: Attaching) => Partial<Attaching>): void {
  const before = readAttaching(draftId);
  states.set(draftId, { ...before, ...part(before) });
  for (const changed of listeners) changed();
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}
