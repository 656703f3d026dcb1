import { useEffect, useState } from "react";
import { readDraft, subscribeDraft } from "@/lib/drafts/drafts";

/** Up to this length, the names in a text stand out while it is being written. */
const SHORT = 5000;
const PAUSE_MS = 250;

/**
 * The text of a draft where it may name somebody. Laying out a long one a second time at each key would be felt, so
 * that waits for a pause; names keep their marks as long as nothing changes before them.
 */
export function useMarkedText(draftId: string): string {
  const [marked, setMarked] = useState("");
  useEffect(() => {
    let pause: ReturnType<typeof setTimeout> | undefined;
    const mark = () => setMarked(textToMark(draftId));
    const follow = () => {
      clearTimeout(pause);
      const text = textToMark(draftId);
      if (text.length <= SHORT) {
        setMarked(text);
        return;
      }
      setMarked((before) => (text.startsWith(before) ? before : ""));
      pause = setTimeout(mark, PAUSE_MS);
    };
    mark();
    const unsubscribe = subscribeDraft(draftId, follow);
    return () => {
      clearTimeout(pause);
      unsubscribe();
    };
  }, [draftId]);
  return marked;
}

function textToMark(draftId: string): string {
  const { text } = readDraft(draftId);
  return text.includes("@") ? text : "";
}
