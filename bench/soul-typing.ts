import type { Page } from "playwright-core";
import { openBotSettings } from "../e2e/bot-settings";
import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import { startWorkClock, type WorkClock } from "./work-clock";

const SOUL_BYTES = 24_000;
const ROWS = 2000;
const KEYS = 40;
const RUNS = 5;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a key press in a soul of 24,000 bytes beside a thread of 2,000 rows against an empty one beside a new thread",
    limit: 1.3,
    measure: () =>
      withPage("soul-typing-page", async (page) => {
        // The animated mascot of a new thread would hide the cost of the keys.
        await page.emulateMedia({ reducedMotion: "reduce" });
        const clock = await startWorkClock(page, "threadTicks");
        const long: number[] = [];
        const empty: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          long.push(await typeIntoSoul(page, clock, longSoul(), ROWS));
          empty.push(await typeIntoSoul(page, clock, "", 0));
        }
        return Math.min(...long) / Math.min(...empty); // take the fastest runs: other processes can only add time
      }),
  },
];

/** Types at the end of the soul and returns the page's total work time. */
async function typeIntoSoul(page: Page, clock: WorkClock, soul: string, rows: number): Promise<number> {
  const app = await page.evaluateHandle((given) => globalThis.startSoulTyping(given.soul, given.rows), { soul, rows });
  const section = await openBotSettings(page, "Soul");
  if (soul) await section.getByRole("button", { name: "Edit" }).click();
  await section.getByRole("textbox").press("Control+End");
  await page.waitForTimeout(1000);
  const before = await clock();
  await page.keyboard.type("a few ".repeat(KEYS).slice(0, KEYS), { delay: 40 });
  const cost = (await clock()) - before;
  await app.evaluate((started) => started.unmount());
  return cost;
}

/** Generates paragraphs that reach the size limit with the last key press, so that every key press is saved. */
function longSoul(): string {
  const paragraph = `${"Check every line of the bank's list against what the office wrote down. ".repeat(4)}\n\n`;
  return paragraph.repeat(Math.ceil(SOUL_BYTES / paragraph.length)).slice(0, SOUL_BYTES - KEYS);
}
