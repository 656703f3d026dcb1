import type { JSHandle, Page } from "playwright-core";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import type { ThreadScreen } from "./thread-screen-page";
import { startWorkClock } from "./work-clock";

const WINDOW = 120;
const OPENED = 15;
const FRAMES = 200;
const RUNS = 5;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "opening a thread of 5,000 messages against one of 120",
    limit: 1.5,
    measure: () =>
      withThreads([5000, 120], async (screen) => {
        const open = async (length: number) => {
          const { milliseconds, rendered } = await screen.evaluate((threads, wanted) => threads.open(wanted), length);
          if (rendered !== WINDOW) throw new Error(`${rendered} messages are rendered`);
          return milliseconds;
        };
        const long: number[] = [];
        const short: number[] = [];
        for (let run = 0; run < OPENED; run++) {
          long.push(await open(5000));
          short.push(await open(120));
        }
        return median(long) / median(short);
      }),
  },
  {
    name: "a frame of a thread of 5,000 messages, scrolled up through all of it, against one of 50",
    limit: 1.3,
    measure: () =>
      withThreads([5000, 50], async (screen, page) => {
        const clock = await startWorkClock(page, "threadTicks");
        const frameCost = async (length: number) => {
          await screen.evaluate((threads, wanted) => threads.open(wanted), length);
          await screen.evaluate((threads, wanted) => threads.scrollThrough(wanted), length);
          const costs: number[] = [];
          for (let run = 0; run < RUNS; run++) {
            const before = await clock();
            await screen.evaluate((threads, frames) => threads.scroll(frames), FRAMES);
            costs.push((await clock()) - before);
          }
          return median(costs);
        };
        const long = await frameCost(5000);
        return long / (await frameCost(50));
      }),
  },
  {
    name: "opening the settings over a thread of 2,000 messages against an empty one",
    limit: 1.2,
    measure: () =>
      withThreads([2000], async (screen) => {
        const openingTime = async () => {
          const times: number[] = [];
          for (let run = 0; run < OPENED; run++) times.push(await screen.evaluate((threads) => threads.openSettings()));
          return median(times);
        };
        await openingTime(); // Loads the dialog's code.
        const empty = await openingTime();
        await screen.evaluate((threads) => threads.open(2000));
        return (await openingTime()) / empty;
      }),
  },
];

function withThreads(
  lengths: readonly number[],
  measure: (screen: JSHandle<ThreadScreen>, page: Page) => Promise<number>,
): Promise<number> {
  return withPage("thread-screen-page", async (page) => {
    const screen = await page.evaluateHandle((wanted) => globalThis.startThreadScreen(wanted), lengths);
    return measure(screen, page);
  });
}
