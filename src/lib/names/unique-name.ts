/**
 * Appends a number, starting at 2, until the name is free, within the maximum length. `taken` holds lower-case names;
 * the result is added to it, so that repeated calls return distinct names.
 */
export function uniqueName(name: string, taken: Set<string>, maximumLength = 100): string {
  const base = name.trim().slice(0, maximumLength);
  let chosen = base;
  for (let number = 2; taken.has(chosen.toLowerCase()); number++) {
    const suffix = ` ${number}`;
    chosen = base.slice(0, maximumLength - suffix.length).trimEnd() + suffix;
  }
  taken.add(chosen.toLowerCase());
  return chosen;
}
