import type { Page } from "playwright-core";

/** How many seconds a page has worked so far: scripts, styles, layout and painting. */
export type WorkClock = () => Promise<number>;

/** In "threadTicks" it stands still while other programs have the processor; in "timeTicks" that wait counts too. */
export async function startWorkClock(page: Page, timeDomain: "threadTicks" | "timeTicks"): Promise<WorkClock> {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain });
  return async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN;
  };
}
