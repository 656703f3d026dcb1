import type { Page } from "playwright-core";
import { startWorkClock } from "./work-clock";

const WORDS = 2500; // About 20,000 characters.

/**
 * Prepares the measurement in `thread-page`. Returns a function that opens a thread with this many messages, streams a
 * reply into it and returns the CPU time.
 */
export async function startStreaming(
  page: Page,
  owner?: Parameters<typeof showThread>[1],
): Promise<(messages: number) => Promise<number>> {
  const clock = await startWorkClock(page, "threadTicks");
  return async (messages) => {
    const thread = await page.evaluateHandle(([count, of]) => globalThis.showThread(count, of), [
      messages,
      owner,
    ] as const);
    const startedAt = await clock();
    await thread.evaluate((shown, words) => shown.streamReply(words), WORDS);
    const time = (await clock()) - startedAt;
    await thread.evaluate((shown) => shown.close());
    await thread.dispose();
    return time;
  };
}
