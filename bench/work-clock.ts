import type { Page } from "playwright-core";

/** Returns the seconds that the page has spent so far on scripts, styles, layout and paint, or on scripts alone. */
export type WorkClock = () => Promise<number>;

/** "threadTicks" measures CPU time only; "timeTicks" measures wall time, including time lost to other processes. */
export async function startWorkClock(
  page: Page,
  timeDomain: "threadTicks" | "timeTicks",
  metric: "TaskDuration" | "ScriptDuration" = "TaskDuration",
): Promise<WorkClock> {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain });
  return async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === metric)?.value ?? Number.NaN;
  };
}
