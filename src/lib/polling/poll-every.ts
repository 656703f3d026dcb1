import { ignored } from "@shared/errors/ignored";

/**
 * Runs a task repeatedly, even while the page is hidden. The interval is the pause between two runs, so they never
 * overlap. Returns a function that stops it.
 */
export function pollEvery(task: () => Promise<unknown>, intervalMs: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined = setTimeout(run, intervalMs);

  async function run(): Promise<void> {
    await task().catch(ignored("the next run tries again"));
    if (timer !== undefined) timer = setTimeout(run, intervalMs);
  }
  return () => {
    clearTimeout(timer);
    timer = undefined;
  };
}
