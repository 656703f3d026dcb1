import type { Page } from "playwright-core";
import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "tests for covered native views in a burst of 1,000 changes to the page",
    limit: 1,
    measure: () => withPage("computer-screens-page", (page) => page.evaluate(() => countLayoutTests(1000))),
  },
  {
    name: "the live browser's memory after 3,000 frames, against 100",
    limit: 1.2,
    measure: () =>
      withPage("computer-screens-page", async (page) => {
        await page.evaluate(() => streamFrames(100));
        const before = await heapSize(page);
        await page.evaluate(() => streamFrames(2900));
        return (await heapSize(page)) / before;
      }),
  },
];

/** The page's memory in use, without garbage. */
async function heapSize(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send("HeapProfiler.collectGarbage");
  const { usedSize, backingStorageSize } = await session.send("Runtime.getHeapUsage");
  await session.detach();
  return usedSize + backingStorageSize;
}
