/**
 * The person's order of sections outlives the sections: one that has gone keeps its place for the day it returns, and
 * a new one goes beside the neighbours that it has by default.
 */

/** The sections that are there, in their default order, as the person has ordered them. */
export function applyStoredOrder<Key extends string>(current: readonly Key[], stored: readonly string[]): Key[] {
  const kept = uniqueKeys(stored).flatMap((key) => current.find((other) => other === key) ?? []);
  if (kept.length === 0) return uniqueKeys(current);
  return fillIn(kept, uniqueKeys(current), (previous, next) => previous < next);
}

/** What to store after the sections that are there have been reordered. */
export function mergeIntoStoredOrder(stored: readonly string[], visible: readonly string[]): string[] {
  return fillIn(uniqueKeys(visible), uniqueKeys(stored), () => true);
}

/**
 * Adds what only the full list holds, beside its nearest neighbours there. `followsPrevious` decides by the places of
 * both neighbours when there are two.
 */
function fillIn<Key extends string>(
  keys: readonly Key[],
  full: readonly Key[],
  followsPrevious: (previous: number, next: number) => boolean,
): Key[] {
  const filled = [...keys];
  for (const [index, key] of full.entries()) {
    if (filled.includes(key)) continue;
    const isThere = (other: Key) => filled.includes(other);
    const previous = full.slice(0, index).findLast(isThere);
    const next = full.slice(index + 1).find(isThere);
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
