import { useEffect } from "react";
import { addDraftAttachments } from "@/lib/drafts/drafts";
import type { NoteAttachment } from "./note";

/** The draft of the mounted composer. */
let shownDraftId: string | undefined;

/** Makes notes go to this draft while the component is mounted. */
export function useNoteDraft(draftId: string): void {
  useEffect(() => {
    shownDraftId = draftId;
    return () => {
      if (shownDraftId === draftId) shownDraftId = undefined;
    };
  }, [draftId]);
}

/** Returns the function that adds a note to the draft on screen. Get it before an `await`: the user may leave the draft. */
export function noteTarget(): (note: NoteAttachment) => void {
  const draftId = shownDraftId;
  return (note) => {
    if (draftId !== undefined) addDraftAttachments(draftId, [note]);
  };
}
