import { useSyncExternalStore } from "react";

/** How many files are being attached to each draft. */
const uploads = new Map<string, number>();
const listeners = new Set<() => void>();

/** Holds a draft back while something is attached to it. Fails as the work does. */
export async function whileUploading<Value>(draftId: string, work: () => Promise<Value>): Promise<Value> {
  count(draftId, 1);
  try {
    return await work();
  } finally {
    count(draftId, -1);
  }
}

export function isDraftUploading(draftId: string): boolean {
  return (uploads.get(draftId) ?? 0) > 0;
}

export function useDraftUploading(draftId: string): boolean {
  return useSyncExternalStore(subscribe, () => isDraftUploading(draftId));
}

function count(draftId: string, change: 1 | -1): void {
  uploads.set(draftId, (uploads.get(draftId) ?? 0) + change);
  for (const changed of listeners) changed();
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  return () => {
    listeners.delete(changed);
  };
}
