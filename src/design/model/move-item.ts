/** Returns a copy of the list with one item moved. The copy is unchanged if either index is outside the list. */
export function moveItem<Item>(items: readonly Item[], from: number, to: number): Item[] {
  const item = items[from];
  return item === undefined || !(to in items) ? [...items] : items.toSpliced(from, 1).toSpliced(to, 0, item);
}
