import { type RefObject, useLayoutEffect, useRef } from "react";
import { editDraft, readDraft, subscribeDraft } from "@/lib/drafts/drafts";
import { guardUndoHistory } from "./guard-undo-history";
import { textDirection } from "./text-direction";

/**
 * Keeps an uncontrolled textarea and a draft in sync. Typing causes no React render: with a controlled value, a long
 * text would be compared and laid out again on every key press.
 */
export function useDraftField(field: RefObject<HTMLTextAreaElement | null>, draftId: string): void {
  const shownId = useRef(draftId);
  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return undefined;
    const history = guardUndoHistory(element);
    let shown: string | undefined;
    const showDraft = () => {
      const { text } = readDraft(draftId);
      if (text === shown) return;
      shown = text;
      if (element.value !== text) {
        element.value = text;
        history.reset();
      }
      const direction = textDirection(text);
      if (element.dir !== direction) element.dir = direction; // even an equal value makes the browser restyle the field
      if (!SUPPORTS_FIELD_SIZING) fitHeight(element);
    };
    showDraft();
    if (shownId.current !== draftId) history.reset();
    shownId.current = draftId;
    const saveDraft = () => editDraft(draftId, { text: element.value });
    element.addEventListener("input", saveDraft);
    const unsubscribe = subscribeDraft(draftId, showDraft);
    return () => {
      element.removeEventListener("input", saveDraft);
      history.dispose();
      unsubscribe();
    };
  }, [field, draftId]);
}

const SUPPORTS_FIELD_SIZING = globalThis.CSS?.supports("field-sizing", "content") ?? false;

/** Fallback for browsers without `field-sizing`. The field's CSS max-height limits the result. */
function fitHeight(field: HTMLTextAreaElement): void {
  const { scrollTop } = field;
  field.style.height = "auto";
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`;
  field.scrollTop = scrollTop;
}
