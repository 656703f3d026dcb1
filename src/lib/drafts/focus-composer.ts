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

function composerField(): HTMLTextAreaElement | null {
  return document.querySelector(".composer-dock textarea");
}
