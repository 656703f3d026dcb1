import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "renders of a coach mark over a resting screen with moving faces",
    limit: 0,
    measure: () =>
      withPage("coach-mark-page", async (page) => {
        const { coachMark, faces } = await page.evaluate(() => globalThis.countCoachMarkUpdates());
        if (faces === 0) throw new Error("The faces do not move");
        return coachMark;
      }),
  },
];
