/**
 * Moves the caret of a field to the end of its text. In a new field with a text, such as a draft, browsers put the
 * caret at the start.
 */
export function moveCaretToEnd(field: HTMLTextAreaElement | null | undefined): void {
  field?.setSelectionRange(field.value.length, field.value.length);
}
