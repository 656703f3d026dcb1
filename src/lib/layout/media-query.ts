const queries = new Map<string, MediaQueryList>();

/** The window's answer to a media query, kept because reading it is far cheaper than asking anew. */
export function mediaQuery(condition: string): MediaQueryList | undefined {
  const query = queries.get(condition) ?? globalThis.matchMedia?.(condition);
  if (query) queries.set(condition, query);
  return query;
}
