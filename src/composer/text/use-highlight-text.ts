import { withAsciiAt } from "@shared/rooms/mentions";
import { useEffect, useState } from "react";
import { readDraft, subscribeDraft } from "@/lib/drafts/drafts";

/** Up to this text length, mentions are highlighted on every key press. */
const MAX_IMMEDIATE_LENGTH = 5000;
const DEBOUNCE_MS = 250;

/**
 * Returns the draft text to highlight mentions in, or "" if it has no "@". Long texts are debounced, because a second
 * layout per key press causes lag; existing highlights stay while text is only appended.
 */
export function useHighlightText(draftId: string): string {
  const [marked, setMarked] = useState("");
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const updateHighlights = () => setMarked(textToHighlight(draftId));
    const onDraftChange = () => {
      clearTimeout(timer);
      const text = textToHighlight(draftId);
      if (text.length <= MAX_IMMEDIATE_LENGTH) {
        setMarked(text);
        return;
      }
      setMarked((before) => (text.startsWith(before) ? before : ""));
      timer = setTimeout(updateHighlights, DEBOUNCE_MS);
    };
    updateHighlights();
    const unsubscribe = subscribeDraft(draftId, onDraftChange);
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, [draftId]);
  return marked;
}

function textToHighlight(draftId: string): string {
  const { text } = readDraft(draftId);
  return withAsciiAt(text).includes("@") ? text : "";
}
