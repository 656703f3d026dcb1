import { type RefObject, useLayoutEffect, useRef } from "react";
import { editDraft, readDraft, subscribeDraft } from "@/lib/drafts/drafts";
import { guardHistory } from "./guard-history";
import { textDirection } from "./text-direction";

/**
 * Shows a draft in a field for as long as the component is there. Nothing is drawn again when the person types: the
 * field has the letter already, and a long text would be compared and laid out once more for each.
 */
export function useDraftField(field: RefObject<HTMLTextAreaElement | null>, draftId: string): void {
  const shownId = useRef(draftId);
  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return undefined;
    const history = guardHistory(element);
    let shown: string | undefined;
    const show = () => {
      const { text } = readDraft(draftId);
      if (text === shown) return;
      shown = text;
      if (element.value !== text) {
        element.value = text;
        history.beginAnew();
      }
      element.dir = textDirection(text);
      if (!SIZES_ITSELF) fitHeight(element);
    };
    show();
    if (shownId.current !== draftId) history.beginAnew();
    shownId.current = draftId;
    const keep = () => editDraft(draftId, { text: element.value });
    element.addEventListener("input", keep);
    const unsubscribe = subscribeDraft(draftId, show);
    return () => {
      element.removeEventListener("input", keep);
      history.end();
      unsubscribe();
    };
  }, [field, draftId]);
}

const SIZES_ITSELF = globalThis.CSS?.supports("field-sizing", "content") ?? false;

/** The field's own style holds it to its greatest height. */
function fitHeight(field: HTMLTextAreaElement): void {
  const { scrollTop } = field;
  field.style.height = "auto";
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`;
  field.scrollTop = scrollTop;
}
