import type { Page } from "playwright-core";
import { accountButton, signInWithCode } from "../e2e/app";
import { codeFrame, platformOf } from "../e2e/code";
import { type Desktop, openDesktop } from "../e2e/desktop";
import { canShowWindows } from "../e2e/display";
import { build } from "../scripts/build.mjs";
import { type Benchmark, median } from "./benchmark";

const RUNS = 5;

/** An empty list if there is no display, because these benchmarks measure a real window. */
export const benchmarks: readonly Benchmark[] = canShowWindows
  ? [
      { name: "code mode: from the start until the bots show, on against off", limit: 1.05, measure: measureStart },
      { name: "code mode: showing Code again, against its first show", limit: 0.1, measure: measureShow },
    ]
  : [];

async function measureStart(): Promise<number> {
  await build();
  const desktops: Desktop[] = [];
  try {
    const times: number[][] = [[], []];
    for (const ORVANE_CODE_MODE of ["1", "0"]) {
      const desktop = await openDesktop({ variables: { ORVANE_CODE_MODE }, subfolder: "" });
      desktops.push(desktop);
      const { app } = await startSignedIn(desktop);
      app.quit();
      await app.ended;
    }
    for (let run = 0; run < RUNS; run++) {
      for (const [index, desktop] of desktops.entries()) times[index]?.push(await timeStart(desktop));
    }
    // Take the fastest runs: other processes can only add time.
    const [on = Number.NaN, off = Number.NaN] = times.map((runs) => Math.min(...runs));
    return on / off;
  } finally {
    await Promise.all(desktops.map((desktop) => desktop.stop()));
  }
}

async function timeStart(desktop: Desktop): Promise<number> {
  const startedAt = performance.now();
  const app = await desktop.start();
  const bots = accountButton(await app.page(), (await platformOf(app)).email);
  // Poll continuously, because `waitFor` waits up to half a second between its checks, which exceeds the limit.
  while ((await bots.count().catch(() => 0)) === 0);
  const time = performance.now() - startedAt;
  app.quit();
  await app.ended;
  return time;
}

async function measureShow(): Promise<number> {
  await build();
  const desktop = await openDesktop();
  try {
    const { page } = await startSignedIn(desktop);
    const first = await timeShow(page);
    const again: number[] = [];
    for (let run = 0; run < RUNS; run++) again.push(await timeShow(page));
    return median(again) / first;
  } finally {
    await desktop.stop();
  }
}

/** Measures the time from the request until the code page has the focus and has rendered its first screen. */
async function timeShow(page: Page): Promise<number> {
  const shown = codeFrame(page).then((frame) =>
    // Poll every millisecond: by default, Playwright polls once per frame, and one frame takes half of the limit.
    frame.waitForFunction(() => document.hasFocus() && document.querySelector("main h2") && Date.now(), undefined, {
      polling: 1,
    }),
  );
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
  const startedAt = await page.evaluate(() => {
    window.vyr?.code?.show();
    return Date.now();
  });
  const time = Number(await (await shown).jsonValue()) - startedAt;
  await page.evaluate(() => window.vyr?.code?.hide());
  await (await codeFrame(page)).waitForFunction(() => !document.hasFocus(), undefined, { polling: 20 });
  return time;
}

async function startSignedIn(desktop: Desktop) {
  const app = await desktop.start();
  const page = await app.page();
  const { email, outbox } = await platformOf(app);
  await signInWithCode(page, email, outbox);
  return { app, page };
}
