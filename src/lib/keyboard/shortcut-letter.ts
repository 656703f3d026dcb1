/** The letter that a shortcut knows a key by. On a keyboard with another alphabet, that is the Latin one in its place. */
export function shortcutLetter({ key, code }: Pick<KeyboardEvent, "key" | "code">): string {
  const isOtherAlphabet = /^(?!\p{Script=Latin})[\p{L}\p{M}]$/u.test(key);
  return ((isOtherAlphabet && /^Key([A-Z])$/.exec(code)?.[1]) || key).toLowerCase();
}
