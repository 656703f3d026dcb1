/** The person goes on in the chat's own text field. */
export function focusComposer(): void {
  composerField()?.focus();
}

/** The same, at the end of what has just been put there. */
export function focusComposerEnd(): void {
  requestAnimationFrame(() => {
    const field = composerField();
    field?.focus();
    field?.setSelectionRange(field.value.length, field.value.length);
    field?.scrollTo({ top: field.scrollHeight });
  });
}

/** The chat's text field while it is empty. In any other, an Enter too many would send what is only half written. */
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
