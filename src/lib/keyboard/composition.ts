/**
 * Whether a key press belongs to an input method (IME) composition. There, Enter and Escape pick or drop a candidate,
 * and must not send, save, confirm or close anything.
 */
export function isImeComposing(event: { readonly isComposing: boolean; readonly keyCode: number }): boolean {
  // Some browsers fire the final keydown after the composition has ended, but still with key code 229.
  return event.isComposing || event.keyCode === 229;
}
