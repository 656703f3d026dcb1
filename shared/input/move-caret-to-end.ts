/**
 * Moves the caret of a field behind its text. The browser puts it before the text that a new field starts with, such as
 * a draft.
 */
export function moveCaretToEnd(field: HTMLTextAreaElement | null | undefined): void {
  field?.setSelectionRange(field.value.length, field.value.length);
}
