/**
 * Waits for pending operations of a test's fake IndexedDB. They take many turns of the event loop, so this waits for
 * many short timers: a single long one could end after only a few turns on a busy machine.
 */
export async function waitForDatabase(milliseconds = 20): Promise<void> {
  for (let waited = 0; waited < milliseconds; waited++) await new Promise((resolve) => setTimeout(resolve, 1));
}
