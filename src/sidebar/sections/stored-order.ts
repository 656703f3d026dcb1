/**
 * The stored order outlives the sections: a section that disappears keeps its position in case it returns, and a new
 * section is placed beside its default neighbours.
 */

/** Sorts the current sections, given in default order, by the user's stored order. */
export function applyStoredOrder<Key extends string>(current: readonly Key[], stored: readonly string[]): Key[] {
  const kept = uniqueKeys(stored).flatMap((key) => current.find((other) => other === key) ?? []);
  if (kept.length === 0) return uniqueKeys(current);
  return insertMissingKeys(kept, uniqueKeys(current), (previous, next) => previous < next);
}

/** The order to persist after the user reorders the visible sections. */
export function mergeIntoStoredOrder(stored: readonly string[], visible: readonly string[]): string[] {
  return insertMissingKeys(uniqueKeys(visible), uniqueKeys(stored), () => true);
}

/**
 * Inserts the keys that only `full` has, next to their nearest neighbours in `full`. If there is one on both sides,
 * `followsPrevious` gets the indexes of the two and decides whether the key follows the previous one.
 */
function insertMissingKeys<Key extends string>(
  keys: readonly Key[],
  full: readonly Key[],
  followsPrevious: (previous: number, next: number) => boolean,
): Key[] {
  const filled = [...keys];
  for (const [index, key] of full.entries()) {
    if (filled.includes(key)) continue;
    const isInserted = (other: Key) => filled.includes(other);
    const previous = full.slice(0, index).findLast(isInserted);
    const next = full.slice(index + 1).find(isInserted);
    const previousAt = previous === undefined ? -1 : filled.indexOf(previous);
    const nextAt = next === undefined ? filled.length : filled.indexOf(next);
    const isAfterPrevious = previous !== undefined && (next === undefined || followsPrevious(previousAt, nextAt));
    filled.splice(isAfterPrevious ? previousAt + 1 : nextAt, 0, key);
  }
  return filled;
}

function uniqueKeys<Key extends string>(keys: readonly Key[]): Key[] {
  return [...new Set(keys)].filter((key) => key !== "");
}
