import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "elements of a phone's chat of 300 items that render again with an unchanged revision, and with a new reply",
    limit: 0,
    measure: () =>
      withPage("code-remote-page", async (page) => {
        const { unchanged, withNewReply } = await page.evaluate(() => globalThis.countTranscriptRenders());
        return unchanged + withNewReply;
      }),
  },
];
