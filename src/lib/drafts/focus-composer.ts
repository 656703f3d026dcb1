import { moveCaretToEnd } from "@shared/input/move-caret-to-end";

export function focusComposer(): void {
  composerField()?.focus();
}

/** Focuses the composer on the next frame and moves the caret to the end of its text. */
export function focusComposerEnd(): void {
  requestAnimationFrame(() => {
    const field = composerField();
    field?.focus();
    moveCaretToEnd(field);
    field?.scrollTo({ top: field.scrollHeight });
  });
}

/**
 * The composer's text field if it is empty, otherwise null: in a field with text, a stray Enter would send an
 * unfinished message.
 */
export function emptyComposerField(): HTMLTextAreaElement | null {
  const field = composerField();
  return field?.value === "" ? field : null;
}

export function isComposerField(target: EventTarget | null): target is HTMLTextAreaElement {
  return target !== null && target === composerField();
}

function composerField(): HTMLTextAreaElement | null {
  return document.querySelector(".composer-dock textarea");
}
