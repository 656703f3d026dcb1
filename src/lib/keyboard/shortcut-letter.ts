/** The letter to match shortcuts against. On a non-Latin layout, it is the Latin letter of the same physical key. */
export function shortcutLetter({ key, code }: Pick<KeyboardEvent, "key" | "code">): string {
  const isOtherAlphabet = /^(?!\p{Script=Latin})[\p{L}\p{M}]$/u.test(key);
  return ((isOtherAlphabet && /^Key([A-Z])$/.exec(code)?.[1]) || key).toLowerCase();
}
