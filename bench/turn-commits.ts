import type { Page } from "playwright-core";
import { startApp } from "../e2e/app";
import { runTurn, setUpTrustedBot } from "../e2e/bot-turns";
import { callApi } from "../e2e/conversation";
import type { Bot } from "../src/lib/records/bot";
import { type Benchmark, median } from "./benchmark";

const RUNS = 9;
const CREATE_FILES = "for d in $(seq 50); do mkdir d$d; for f in $(seq 100); do echo $d $f >d$d/$f.txt; done; done";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a turn that changes one file among 5,000 against one in an empty workspace",
    limit: 1.2,
    async measure() {
      const app = await startApp();
      try {
        const page = await app.signIn();
        const large = await setUpTrustedBot(app, page, "Large");
        await runTurn(page, large, `run \`${CREATE_FILES}\``);
        const empty = await setUpTrustedBot(app, page, "Empty");
        await callApi(page, "GET", `/api/bots/${large.id}/commits`); // Waits for the commit of the 5,000 files.
        return (await timeTurns(page, large)) / (await timeTurns(page, empty));
      } finally {
        await app.stop();
      }
    },
  },
];

/** Measures turns without pauses in between, so that each includes the remaining work of the previous commit. */
async function timeTurns(page: Page, bot: Bot): Promise<number> {
  await page.locator(`[data-sidebar-bot-row="${bot.id}"]`).click();
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) times.push(await runTurn(page, bot, `write \`notes.txt\`: Version ${run}`));
  return median(times);
}
