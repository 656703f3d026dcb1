import { ignored } from "@shared/errors/ignored";

/**
 * Runs the calls of each key one at a time, so that the result of an earlier call never replaces that of a later one.
 */
export interface CallQueue<Key> {
  /** Runs the call after the previous one with this key has settled, whether or not that failed. */
  run<Result>(key: Key, call: () => Promise<Result>): Promise<Result>;
  /** Whether a call with this key has not settled yet. */
  isPending(key: Key): boolean;
}

export function createCallQueue<Key>(): CallQueue<Key> {
  const last = new Map<Key, Promise<unknown>>();
  return {
    run(key, call) {
      const result = (last.get(key) ?? Promise.resolve()).then(call);
      const settled = result.catch(ignored("the next call only waits; the caller handles the rejection"));
      last.set(key, settled);
      settled.then(() => last.get(key) === settled && last.delete(key));
      return result;
    },
    isPending: (key) => last.has(key),
  };
}
