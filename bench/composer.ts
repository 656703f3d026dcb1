import type { CDPSession, Page } from "playwright-core";
import { startApp } from "../e2e/app";
import type { Benchmark } from "./benchmark";
import { startWorkClock, type WorkClock } from "./work-clock";

const LENGTH = 50_000;
const MENTIONS = 20;
const KEYS = 40;
const RUNS = 5;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a key press in a message of 50,000 characters with 20 mentions against one in an empty composer",
    limit: 1.8,
    async measure() {
      const app = await startApp();
      try {
        const page = await app.signIn();
        await page.emulateMedia({ reducedMotion: "reduce" }); // the moving face of an empty thread costs more than a key
        await page.getByRole("textbox", { name: /^Message / }).waitFor();
        const session = await page.context().newCDPSession(page);
        const clock = await startWorkClock(page, "timeTicks");
        await typeInto(page, session, clock, longText()); // warm-up run
        const long: number[] = [];
        const empty: number[] = [];
        for (let run = 0; run < RUNS; run++) {
          long.push(await typeInto(page, session, clock, longText()));
          empty.push(await typeInto(page, session, clock, ""));
        }
        return Math.min(...long) / Math.min(...empty); // take the fastest runs: other processes can only add time
      } finally {
        await app.stop();
      }
    },
  },
];

/** Types at the end of `text` and returns the page's total work time: scripts, layout and paint. */
async function typeInto(page: Page, session: CDPSession, clock: WorkClock, text: string): Promise<number> {
  const field = page.getByRole("textbox", { name: /^Message / });
  await field.fill(text);
  await field.press("End");
  await page.waitForTimeout(500);
  const before = await clock();
  for (let key = 0; key < KEYS; key++) {
    await session.send("Input.dispatchKeyEvent", { type: "keyDown", key: "a", text: "a" });
    await session.send("Input.dispatchKeyEvent", { type: "keyUp", key: "a" });
    await new Promise((resolve) => setTimeout(resolve, 40));
  }
  return (await clock()) - before;
}

/** A long text of realistic paragraphs, with one mention in each. */
function longText(): string {
  const words = "the list of the bank was checked against every line that the office had written down ";
  const paragraph = `Ask @Juno: ${words.repeat(30)}`;
  const share = Math.floor(LENGTH / MENTIONS) - 1;
  return Array.from({ length: MENTIONS }, () => paragraph.slice(0, share)).join("\n");
}
