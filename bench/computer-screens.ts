import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import { memoryInUse } from "./page-memory";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "tests for covered native views in a burst of 1,000 changes to the page",
    limit: 1,
    measure: () => withPage("computer-screens-page", (page) => page.evaluate(() => countLayoutEvents(1000))),
  },
  {
    name: "the live browser's memory after 3,000 frames, against 100",
    limit: 1.2,
    measure: () =>
      withPage("computer-screens-page", async (page) => {
        await page.evaluate(() => streamFrames(100));
        const before = await memoryInUse(page);
        await page.evaluate(() => streamFrames(2900));
        return (await memoryInUse(page)) / before;
      }),
  },
];
