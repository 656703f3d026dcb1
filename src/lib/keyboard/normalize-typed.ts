/**
 * Normalizes the text of a field in which the user is typing, and returns it. This changes the field itself first,
 * because React would otherwise move the caret to the end.
 */
export function normalizeTyped(field: HTMLInputElement, normalize: (text: string) => string): string {
  const { value, selectionStart } = field;
  const text = normalize(value);
  if (text !== value) {
    const caret = normalize(value.slice(0, selectionStart ?? value.length)).length;
    field.value = text;
    field.setSelectionRange(caret, caret);
  }
  return text;
}
