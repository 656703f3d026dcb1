import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

const FACES = 60;
const FEW = 10;
const FRAMES = 300;
const RUNS = 7;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "DOM updates of 60 idle avatars and one off-screen working avatar in the sidebar",
    limit: 0,
    measure: () =>
      withPage("faces-page", async (page) => {
        const busy = Array.from({ length: FACES + 2 }, (_, index) => index === 0 || index === FACES + 1);
        const [near = 0, ...others] = await page.evaluate((given) => globalThis.countUpdates(given), busy);
        if (near === 0) throw new Error("The visible working avatar is not animated");
        if (others.length <= FACES) throw new Error(`Only ${others.length} other avatars`);
        return others.reduce((total, count) => total + count, 0);
      }),
  },
  {
    name: "script time per working avatar, with 60 against 10",
    limit: 1.2,
    measure: () =>
      withPage("faces-page", async (page) => {
        await page.setViewportSize({ width: 800, height: 6000 });
        const timeFrames = (faces: number) => {
          const frames = (FRAMES * FACES) / faces; // keeps the total number of avatar updates equal
          return page.evaluate((given) => globalThis.timeFrames(given.faces, given.frames), { faces, frames });
        };
        await timeFrames(FACES); // warm-up run
        const many: number[] = [];
        const few: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          many.push(await timeFrames(FACES));
          few.push(await timeFrames(FEW));
        }
        return Math.min(...many) / Math.min(...few); // take the fastest runs: other processes can only add time
      }),
  },
];
