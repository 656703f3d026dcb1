/**
 * Lets the fake IndexedDB of a test finish what it has begun. It works in many turns of the event loop, so this waits in
 * short steps: on a busy machine, a single timer may end after a few turns.
 */
export async function waitForDatabase(milliseconds = 20): Promise<void> {
  for (let waited = 0; waited < milliseconds; waited++) await new Promise((resolve) => setTimeout(resolve, 1));
}
