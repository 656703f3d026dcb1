import type { Page } from "playwright-core";
import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import { memoryInUse } from "./page-memory";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "recordings: memory that the page keeps after it has shown an hour of sound, against the decoded samples",
    limit: 0.1,
    measure: () => withPage("recordings-page", measureMemoryPerByte),
  },
];

async function measureMemoryPerByte(page: Page): Promise<number> {
  const url = await page.evaluate(() => globalThis.createHourRecording());
  const before = await memoryInUse(page);
  const decodedBytes = await page.evaluate((hour) => globalThis.measureWaveformMemory(hour), url);
  return ((await memoryInUse(page)) - before) / decodedBytes;
}
