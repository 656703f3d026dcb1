import type { Page } from "playwright-core";

/** The memory of the page's scripts in bytes, including buffers, after collecting the garbage unless told otherwise. */
export async function memoryInUse(page: Page, { withGarbage = false } = {}): Promise<number> {
  const session = await page.context().newCDPSession(page);
  if (!withGarbage) await session.send("HeapProfiler.collectGarbage");
  const { usedSize, backingStorageSize } = await session.send("Runtime.getHeapUsage");
  await session.detach();
  return usedSize + backingStorageSize;
}
