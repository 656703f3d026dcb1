/** Puts a text in the place of another one as if the person had typed it: they can undo it, and the field tells of it. */
export function typeText(field: HTMLTextAreaElement, text: string, start: number, end: number): void {
  if (!text && start === end) return;
  field.focus();
  field.setSelectionRange(start, end);
  // The only way that keeps the field's own history. Where it is missing, the text still gets there.
  if (document.execCommand(text ? "insertText" : "delete", false, text)) return;
  field.setRangeText(text, start, end, "end");
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
}
