/**
 * The name, numbered from 2 on while it is taken, within the given length. `taken` holds names in lower case and
 * learns the chosen one, so that names given in a row differ from each other too.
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
