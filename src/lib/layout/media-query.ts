const queries = new Map<string, MediaQueryList>();

/** Returns the cached `MediaQueryList` for a condition, because reading one is far cheaper than creating it. */
export function mediaQuery(condition: string): MediaQueryList | undefined {
  const query = queries.get(condition) ?? globalThis.matchMedia?.(condition);
  if (query) queries.set(condition, query);
  return query;
}
