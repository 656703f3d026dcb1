/** Coordinates requests that share a `name`: drops stale responses or serialises the requests. */
export interface RequestOrder {
  /** Supersedes earlier calls with this name. The returned function checks whether this call is still the newest. */
  beginNewest(name: string): () => boolean;
  /** Starts a request after the previous one with this name has settled. */
  inOrder<Result>(name: string, start: () => Promise<Result>): Promise<Result>;
}

export function createRequestOrder(): RequestOrder {
  const newest = new Map<string, symbol>();
  const last = new Map<string, Promise<unknown>>();
  return {
    beginNewest(name) {
      const own = Symbol(name);
      newest.set(name, own);
      return () => newest.get(name) === own;
    },
    inOrder(name, start) {
      const result = (last.get(name) ?? Promise.resolve()).then(start);
      last.set(
        name,
        result.catch(() => {}),
      );
      return result;
    },
  };
}
