import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import { startWorkClock } from "./work-clock";

const WORDS = 2500; // 20,000 characters
const MESSAGES = 2000;
const RUNS = 4;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a reply of 20,000 characters in a thread of 2,000 messages against the same in a new one",
    limit: 1.2,
    measure: () =>
      withPage("thread-page", async (page) => {
        const clock = await startWorkClock(page, "threadTicks");
        const stream = async (messages: number) => {
          const thread = await page.evaluateHandle((count) => globalThis.showThread(count), messages);
          const startedAt = await clock();
          await thread.evaluate((shown, words) => shown.streamReply(words), WORDS);
          const time = (await clock()) - startedAt;
          await thread.evaluate((shown) => shown.close());
          await thread.dispose();
          return time;
        };
        await stream(MESSAGES); // warm-up run
        const long: number[] = [];
        const short: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          long.push(await stream(MESSAGES));
          short.push(await stream(0));
        }
        return Math.min(...long) / Math.min(...short); // take the fastest runs: other processes can only add time
      }),
  },
];
