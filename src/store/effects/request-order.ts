/** Which requests replace or follow each other, by a name that says what they are about. */
export interface RequestOrder {
  /** Begins something that replaces what was begun before, and answers whether it is still the newest. */
  beginNewest(name: string): () => boolean;
  /** Starts a request once the one before it has been answered. */
  inOrder<Answer>(name: string, start: () => Promise<Answer>): Promise<Answer>;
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
      const answer = (last.get(name) ?? Promise.resolve()).then(start);
      last.set(
        name,
        answer.catch(() => {}),
      );
      return answer;
    },
  };
}
