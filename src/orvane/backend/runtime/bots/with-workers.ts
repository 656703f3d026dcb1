const WORKERS = 4;

/** Does something with each item, a few at a time and in their order. One that fails holds up nobody. */
export async function withWorkers<Item>(items: readonly Item[], work: (item: Item) => Promise<unknown>): Promise<void> {
  const waiting = [...items];
  const takeNext = async () => {
    for (let item = waiting.shift(); item !== undefined; item = waiting.shift()) await work(item).catch(() => {});
  };
  await Promise.all(Array.from({ length: WORKERS }, takeNext));
}
