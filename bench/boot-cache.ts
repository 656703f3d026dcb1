import type { Benchmark } from "./benchmark";
import type { SaveChangedThread } from "./boot-cache-page";
import { withPage } from "./browser-page";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "start-up cache: what one changed thread among 500 writes, against one among 5",
    limit: 2,
    measure: () =>
      withPage("boot-cache-page", async (page) => {
        const lengthWith = (threads: Parameters<SaveChangedThread>[0]) =>
          page.evaluate((count) => globalThis.saveChangedThread(count), threads);
        const few = await lengthWith(5);
        return (await lengthWith(500)) / few;
      }),
  },
];
