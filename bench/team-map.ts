import type { Page } from "playwright-core";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import { startWorkClock } from "./work-clock";

const PANS = 15;
const MOVES = 30;
const SMALL = 10;
const LARGE = 200;

/** A point beside the teams, which are in the middle of the canvas. */
const EMPTY = { x: 15, y: 300 };

/** Drags the canvas back and forth, and then turns the wheel. */
async function pan(page: Page): Promise<void> {
  const world = page.locator("[data-canvas-world]");
  const before = await world.getAttribute("style");
  await page.mouse.move(EMPTY.x, EMPTY.y);
  await page.mouse.down();
  for (let move = 1; move <= MOVES; move++) {
    await page.mouse.move(EMPTY.x + 6 * move, EMPTY.y + (move % 5));
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  if ((await world.getAttribute("style")) === before) throw new Error("The map did not move");
  await page.mouse.move(EMPTY.x, EMPTY.y);
  await page.mouse.up();
  await page.mouse.wheel(0, 60);
  await page.mouse.wheel(0, -60);
}

export const benchmarks: readonly Benchmark[] = [
  {
    name: "panning the team map: the script time with 200 bots in 20 teams against 10 bots",
    limit: 1.5,
    measure: () =>
      withPage("team-map-page", async (page) => {
        const clock = await startWorkClock(page, "threadTicks", "ScriptDuration");
        const timeWith = async (bots: number) => {
          await page.evaluate((count) => globalThis.showTeamMap(count), bots);
          await pan(page); // Warm-up run.
          const times: number[] = [];
          for (let run = 0; run < PANS; run++) {
            const before = await clock();
            await pan(page);
            times.push((await clock()) - before);
          }
          return median(times);
        };
        const small = await timeWith(SMALL);
        return (await timeWith(LARGE)) / small;
      }),
  },
  {
    name: "elements on the team map that render again while 200 bots are panned",
    limit: 0,
    measure: () =>
      withPage("team-map-page", async (page) => {
        await page.evaluate((count) => globalThis.showTeamMap(count), LARGE);
        await pan(page);
        return page.evaluate(() => globalThis.countTileRenders());
      }),
  },
];
