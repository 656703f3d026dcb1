/** Loads a slice of the state that frames update afterwards. */
export interface RetryingLoad {
  /**
   * Loads again, retrying with backoff until it succeeds. Resolves after the first try, with its error if it failed.
   */
  refresh(): Promise<unknown>;
  /** Call when a frame has changed the slice: a response still in flight is then stale and is requested again. */
  markStale(): void;
  stop(): void;
}

const SNAPSHOT_RETRY_MIN_MS = 1000;
const SNAPSHOT_RETRY_MAX_MS = 30_000;

export function createRetryingLoad<Result>(
  name: string,
  fetchData: () => Promise<Result>,
  onData: (data: Result) => void,
  onFailure?: () => void,
): RetryingLoad {
  let newest = 0;
  let changes = 0;
  let attempts = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function load(): Promise<unknown> {
    clearTimeout(timer);
    newest += 1;
    const own = newest;
    const changesBefore = changes;
    try {
      const data = await fetchData();
      if (own !== newest) return undefined;
      if (changes !== changesBefore) return retryLater();
      attempts = 0;
      onData(data);
      return undefined;
    } catch (error) {
      if (own !== newest) return undefined;
      console.warn(`snapshot: ${name} refresh failed; retrying`, error);
      onFailure?.();
      retryLater();
      return error;
    }
  }

  function retryLater(): void {
    clearTimeout(timer);
    timer = setTimeout(load, Math.min(SNAPSHOT_RETRY_MAX_MS, SNAPSHOT_RETRY_MIN_MS * 2 ** Math.min(attempts, 5)));
    attempts += 1;
  }

  return {
    refresh: load,
    markStale() {
      changes += 1;
    },
    stop() {
      newest += 1;
      clearTimeout(timer);
    },
  };
}
