import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

const RUNS = 5;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "script time of 40 idle plush mascots against 40 working ones",
    limit: 0.4,
    measure: () =>
      withPage("plush-faces-page", async (page) => {
        const time = (state: "idle" | "working") => page.evaluate((given) => globalThis.timePlushFrames(given), state);
        await time("working"); // warm-up run
        const idle: number[] = [];
        const working: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          idle.push(await time("idle"));
          working.push(await time("working"));
        }
        return Math.min(...idle) / Math.min(...working); // take the fastest runs: other processes can only add time
      }),
  },
  {
    name: "frames drawn of a working plush mascot that is scrolled far away",
    limit: 0,
    measure: () =>
      withPage("plush-faces-page", async (page) => {
        const { near, far } = await page.evaluate(() => globalThis.countPlushFrames());
        if (near === 0) throw new Error("The visible mascot is not animated");
        return far;
      }),
  },
  {
    name: "bodies baked for 60 plush mascots that look alike, against one",
    limit: 1,
    measure: () =>
      withPage("plush-faces-page", async (page) => {
        const one = await page.evaluate(() => globalThis.countPlushBakes("green", 1));
        const many = await page.evaluate(() => globalThis.countPlushBakes("blue", 60));
        if (one === 0) throw new Error("No body was baked");
        return many / one;
      }),
  },
];
