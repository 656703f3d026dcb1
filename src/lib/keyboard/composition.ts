/**
 * Whether a key press belongs to an input method that is still composing a word. Such an Enter picks a candidate and
 * such an Escape drops one: neither may send, save, confirm or close anything.
 */
export function belongsToComposition(event: { readonly isComposing: boolean; readonly keyCode: number }): boolean {
  // Some browsers report the key that ends a composition after its end, but still with this code.
  return event.isComposing || event.keyCode === 229;
}
