import { useCallback, useSyncExternalStore } from "react";
import type { Draft } from "./draft";
import { readDraft, subscribeDraft } from "./drafts";

/** Follows a part of a draft. What is selected must be the same as long as nothing of it has changed. */
export function useDraft<Part>(draftId: string, select: (draft: Draft) => Part): Part {
  const subscribe = useCallback((changed: () => void) => subscribeDraft(draftId, changed), [draftId]);
  return useSyncExternalStore(subscribe, () => select(readDraft(draftId)));
}
