import type { Page } from "playwright-core";
import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import { startWorkClock, type WorkClock } from "./work-clock";

const MANY = 200;
const FEW = 5;
const RUNS = 5;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a drag over the calendar's week with 200 routines against 5",
    limit: 1.5,
    measure: () =>
      withPage("calendar-page", async (page) => {
        const clock = await startWorkClock(page, "threadTicks");
        const many: number[] = [];
        const few: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          many.push(await timeDrag(page, clock, MANY));
          few.push(await timeDrag(page, clock, FEW));
        }
        return Math.min(...many) / Math.min(...few); // take the fastest runs: other processes can only add time
      }),
  },
  {
    name: "cron times that the calendar lists again when a run changes",
    limit: 0,
    measure: () =>
      withPage("calendar-page", async (page) => {
        await page.evaluate((count) => globalThis.openCalendar(count), MANY);
        return page.evaluate(() => globalThis.conversionsOfChangedRun());
      }),
  },
];

async function timeDrag(page: Page, clock: WorkClock, routines: number): Promise<number> {
  await page.evaluate((count) => globalThis.openCalendar(count), routines);
  await page.waitForTimeout(500);
  const before = await clock();
  await page.evaluate(() => globalThis.dragOverWeek());
  return (await clock()) - before;
}
