/** A part of the state that is loaded, and kept up to date by frames from then on. */
export interface KeptLoad {
  /** Ends when it is loaded, or has failed and will be tried again. */
  load(): Promise<void>;
  /** A frame has just changed this part: an answer that was written before it counts no longer. */
  changed(): void;
  /** Loads it again on its own. */
  refresh(): void;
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

  /** With everything else, frames wait meanwhile. On its own, it must not undo what they have just said. */
  async function run(isAlone: boolean): Promise<void> {
    clearTimeout(timer);
    newest += 1;
    const own = newest;
    const changesBefore = changes;
    try {
      const answer = await ask();
      if (own !== newest) return;
      if (isAlone && changes !== changesBefore) return retryLater();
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
    timer = setTimeout(run, Math.min(LONGEST_RETRY_MS, FIRST_RETRY_MS * 2 ** Math.min(attempts, 5)), true);
    attempts += 1;
  }

  return {
    load: () => run(false),
    changed() {
      changes += 1;
    },
    refresh: () => void run(true),
    stop() {
      newest += 1;
      clearTimeout(timer);
    },
  };
}
