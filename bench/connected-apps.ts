import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import { startWorkClock } from "./work-clock";

const RUNS = 9;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a keystroke in the search of 600 apps against one in 30",
    limit: 2,
    measure: () =>
      withPage("connected-apps-page", async (page) => {
        const clock = await startWorkClock(page, "threadTicks");
        const searchCost = async (count: number) => {
          await page.evaluate((apps) => globalThis.openConnectedApps(apps), count);
          await page.evaluate(() => globalThis.searchApps()); // warm-up run
          const costs: number[] = [];
          for (let run = 0; run < RUNS; run++) {
            const before = await clock();
            await page.evaluate(() => globalThis.searchApps());
            costs.push((await clock()) - before);
          }
          return median(costs);
        };
        const long = await searchCost(600);
        return long / (await searchCost(30));
      }),
  },
];
