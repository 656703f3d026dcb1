import { ignored } from "@shared/errors/ignored";

const WORKERS = 4;

/** Runs `work` on each item in order, a few at a time. Errors are ignored. */
export async function forEachConcurrently<Item>(
  items: readonly Item[],
  work: (item: Item) => Promise<unknown>,
): Promise<void> {
  const waiting = [...items];
  const takeNext = async () => {
    for (let item = waiting.shift(); item !== undefined; item = waiting.shift()) {
      await work(item).catch(ignored("each caller records the failures that matter to it"));
    }
  };
  await Promise.all(Array.from({ length: WORKERS }, takeNext));
}
