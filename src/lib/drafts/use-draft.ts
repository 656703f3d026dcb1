import { useCallback, useSyncExternalStore } from "react";
import type { Draft } from "./draft";
import { readDraft, subscribeDraft } from "./drafts";

/** Subscribes to part of a draft. `select` must return a stable value while that part is unchanged. */
export function useDraft<Part>(draftId: string, select: (draft: Draft) => Part): Part {
  const subscribe = useCallback((changed: () => void) => subscribeDraft(draftId, changed), [draftId]);
  return useSyncExternalStore(subscribe, () => select(readDraft(draftId)));
}
