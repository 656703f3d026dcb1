import type { Page } from "playwright-core";

/**
 * Returns the memory of the page's scripts in bytes, including buffers. Collects garbage first, unless `withGarbage` is
 * true.
 */
export async function memoryInUse(page: Page, { withGarbage = false } = {}): Promise<number> {
  const session = await page.context().newCDPSession(page);
  if (!withGarbage) await session.send("HeapProfiler.collectGarbage");
  const { usedSize, backingStorageSize } = await session.send("Runtime.getHeapUsage");
  await session.detach();
  return usedSize + backingStorageSize;
}
