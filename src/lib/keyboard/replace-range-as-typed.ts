/** Replaces a range of the field as if the user had typed: the edit can be undone and fires an input event. */
export function replaceRangeAsTyped(field: HTMLTextAreaElement, text: string, start: number, end: number): void {
  if (!text && start === end) return;
  field.focus();
  field.setSelectionRange(start, end);
  // execCommand is the only way to keep the native undo history. Without it, fall back to setRangeText.
  if (document.execCommand(text ? "insertText" : "delete", false, text)) return;
  field.setRangeText(text, start, end, "end");
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}
