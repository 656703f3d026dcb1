import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

export const benchmarks: readonly Benchmark[] = (["log", "csv", "diff"] as const).map((format) => ({
  name: `a frame of scrolling in a ${format === "diff" ? "diff" : `${format} file`}, 50 MB against 100 lines`,
  limit: 1.3,
  measure: () =>
    withPage("file-previews-page", async (page) => {
      const { small, large } = await page.evaluate((given) => globalThis.timeScrolling(given), format);
      return large / small;
    }),
}));
