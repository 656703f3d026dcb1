/** Loads a slice of the state that frames update afterwards. */
export interface KeptLoad {
  /** Loads again, retrying with backoff until it succeeds. */
  refresh(): void;
  /** Call when a frame has changed the slice: a response still in flight is then stale and is requested again. */
  changed(): void;
  stop(): void;
}

const FIRST_RETRY_MS = 1000;
const LONGEST_RETRY_MS = 30_000;

export function createKeptLoad<Answer>(
  name: string,
  ask: () => Promise<Answer>,
  take: (answer: Answer) => void,
): KeptLoad {
  let newest = 0;
  let changes = 0;
  let attempts = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function load(): Promise<void> {
    clearTimeout(timer);
    newest += 1;
    const own = newest;
    const changesBefore = changes;
    try {
      const answer = await ask();
      if (own !== newest) return;
      if (changes !== changesBefore) return retryLater();
      attempts = 0;
      take(answer);
    } catch (problem) {
      if (own !== newest) return;
      console.warn(`snapshot: ${name} refresh failed; retrying`, problem);
      retryLater();
    }
  }

  function retryLater(): void {
    clearTimeout(timer);
    timer = setTimeout(load, Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** Math.min(attempts, 5)));
    attempts += 1;
  }

  return {
    refresh: () => void load(),
    changed() {
      changes += 1;
    },
    stop() {
      newest += 1;
      clearTimeout(timer);
    },
  };
}
