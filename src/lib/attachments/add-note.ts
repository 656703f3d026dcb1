import { useEffect } from "react";
import { addDraftAttachments } from "@/lib/drafts/drafts";
import type { NoteAttachment } from "./note";

/** The id of the draft in the mounted composer. */
let shownDraftId: string | undefined;

/** Makes `noteAdderForOpenDraft` add notes to this draft while the component is mounted. */
export function useDraftForNotes(draftId: string): void {
  useEffect(() => {
    shownDraftId = draftId;
    return () => {
      if (shownDraftId === draftId) shownDraftId = undefined;
    };
  }, [draftId]);
}

/** Whether a composer is open, to which a note can be added. */
export function canAddNotes(): boolean {
  return shownDraftId !== undefined;
}

/**
 * Returns a function that adds a note to the draft that is open now. Call this before an `await`, because the user may
 * switch to another draft.
 */
export function noteAdderForOpenDraft(): (note: NoteAttachment) => void {
  const draftId = shownDraftId;
  return (note) => {
    if (draftId !== undefined) addDraftAttachments(draftId, [note]);
  };
}
