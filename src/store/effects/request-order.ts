import { createCallQueue } from "@/lib/loading/call-queue";

/**
 * Coordinates requests that share a name: drops stale responses, runs requests in order, or lets a retry reuse the id
 * of the first attempt.
 */
export interface RequestOrder {
  /** Supersedes earlier calls with this name. The returned function checks whether this call is still the newest. */
  beginNewest(name: string): () => boolean;
  /** Starts a request after the previous one with this name has settled. */
  runInOrder<Result>(name: string, start: () => Promise<Result>): Promise<Result>;
  /** Whether a request with this name has not settled yet. */
  isPending(name: string): boolean;
  /**
   * Creates something at most once. `create` gets the same attempt id for an equal `subject` until it succeeds, so that
   * the backend recognises the repetition if its first response was lost.
   */
  runOnce<Result>(subject: readonly unknown[], create: (attemptId: string) => Promise<Result>): Promise<Result>;
}

export function createRequestOrder(): RequestOrder {
  const newest = new Map<string, symbol>();
  const queue = createCallQueue<string>();
  const attempts = new Map<string, string>();
  return {
    beginNewest(name) {
      const own = Symbol(name);
      newest.set(name, own);
      return () => newest.get(name) === own;
    },
    runInOrder: queue.run,
    isPending: queue.isPending,
    async runOnce(subject, create) {
      const name = JSON.stringify(subject);
      const attemptId = attempts.get(name) ?? crypto.randomUUID();
      attempts.set(name, attemptId);
      const result = await create(attemptId);
      if (attempts.get(name) === attemptId) attempts.delete(name);
      return result;
    },
  };
}
