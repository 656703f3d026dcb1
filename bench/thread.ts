import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

const WORDS = 2500; // 20,000 characters
const MESSAGES = 2000;
const RUNS = 4;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a reply of 20,000 characters in a thread of 2,000 messages against the same in a new one",
    limit: 1.2,
    measure: () =>
      withPage("thread-page", async (page) => {
        const stream = async (messages: number) => {
          const times = await page.evaluate(([count, words]) => globalThis.streamReply(count, words), [
            messages,
            WORDS,
          ] as const);
          return times.reduce((total, time) => total + time, 0);
        };
        await stream(MESSAGES); // compiles the scripts
        const long: number[] = [];
        const short: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          long.push(await stream(MESSAGES));
          short.push(await stream(0));
        }
        return Math.min(...long) / Math.min(...short); // other programs only ever make a run slower
      }),
  },
];
