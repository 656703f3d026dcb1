import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import { startStreaming } from "./streaming";

const MESSAGES = 2000;
const RUNS = 3;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a reply of 20,000 characters in a thread of 2,000 messages against the same in a new one",
    limit: 1.15,
    measure: () => compareLongWithNewThread("bot"),
  },
  {
    name: "the same in a group chat, with 2,000 messages from five bots",
    limit: 1.3,
    measure: () => compareLongWithNewThread("group"),
  },
];

function compareLongWithNewThread(owner: "bot" | "group"): Promise<number> {
  return withPage("thread-page", async (page) => {
    const stream = await startStreaming(page, owner);
    await stream(MESSAGES); // warm-up run
    const long: number[] = [];
    const short: number[] = [];
    for (let run = 0; run < RUNS; run++) {
      long.push(await stream(MESSAGES));
      short.push(await stream(0));
    }
    return Math.min(...long) / Math.min(...short); // take the fastest runs: other processes can only add time
  });
}
