interface Identified {
  readonly id: string;
}

/**
 * Sorts the items that also occur in `reference` in its order. They only swap places with each other; all other items
 * keep their position.
 */
function followOrder<Item extends Identified>(
  items: readonly Item[],
  reference: readonly Identified[],
): readonly Item[] {
  const ranks = ranksById(reference);
  const ranked = items.filter(({ id }) => ranks.has(id));
  const sorted = ranked.toSorted((one, other) => (ranks.get(one.id) ?? 0) - (ranks.get(other.id) ?? 0));
  if (sorted.every((item, index) => item === ranked[index])) return items;
  let next = 0;
  return items.map((item) => (ranks.has(item.id) ? (sorted[next++] ?? item) : item));
}

/** Undoes an agent's reordering, unless the user has reordered the items since. */
export function undoReordering<Item extends Identified>(
  current: readonly Item[],
  before: readonly Identified[],
  after: readonly Identified[],
): readonly Item[] {
  return followOrder(current, after) === current ? followOrder(current, before) : current;
}

/** Inserts the missing items at the positions that they had in `before`. */
export function restoreOrder<Item extends Identified>(
  items: readonly Item[],
  missing: ReadonlySet<string>,
  before: readonly Item[],
): readonly Item[] {
  return before.reduce(
    (restored, item, index) => (missing.has(item.id) ? restored.toSpliced(index, 0, item) : restored),
    items,
  );
}

function ranksById(items: readonly Identified[]): ReadonlyMap<string, number> {
  return new Map(items.map(({ id }, index) => [id, index]));
}
