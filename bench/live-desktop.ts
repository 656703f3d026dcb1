import type { JSHandle, Page } from "playwright-core";
import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";
import type { LiveThread } from "./live-desktop-page";
import { startWorkClock, type WorkClock } from "./work-clock";

const RUNS = 5;
/** How long to wait for the opening animations to end. */
const SETTLE_MS = 1200;

interface Setting {
  readonly steps: number;
  readonly isWatched: boolean;
}

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a new step on the live desktop, in a turn of 500 steps against one of 5",
    limit: 1.5,
    measure: () =>
      compareCosts({ steps: 500, isWatched: true }, { steps: 5, isWatched: true }, "TaskDuration", (thread) =>
        thread.evaluate(({ addSteps }) => addSteps(12)),
      ),
  },
  {
    name: "the script time of a streaming reply, with the live desktop open against the panel closed",
    limit: 1.2,
    measure: () =>
      compareCosts({ steps: 5, isWatched: true }, { steps: 5, isWatched: false }, "ScriptDuration", (thread) =>
        thread.evaluate(({ streamWords }) => streamWords(120)),
      ),
  },
  {
    name: "dragging a window: renders during the drag plus storage writes, against one write",
    limit: 1,
    measure: () => withPage("live-desktop-page", countDragWork),
  },
];

function compareCosts(
  one: Setting,
  other: Setting,
  metric: "TaskDuration" | "ScriptDuration",
  work: (thread: JSHandle<LiveThread>) => Promise<void>,
): Promise<number> {
  return withPage("live-desktop-page", async (page) => {
    const clock: WorkClock = await startWorkClock(page, "threadTicks", metric);
    const measureCost = async (setting: Setting) => {
      const thread = await openThread(page, setting);
      const before = await clock();
      await work(thread);
      const spent = (await clock()) - before;
      await thread.evaluate(({ unmount }) => unmount());
      return spent;
    };
    await measureCost(one); // Warm-up run.
    const [ones, others]: [number[], number[]] = [[], []];
    for (let run = 0; run < RUNS; run++) {
      ones.push(await measureCost(one));
      others.push(await measureCost(other));
    }
    return Math.min(...ones) / Math.min(...others); // take the fastest runs: other processes can only add time
  });
}

async function openThread(page: Page, setting: Setting): Promise<JSHandle<LiveThread>> {
  const thread = await page.evaluateHandle(({ steps, isWatched }) => startLiveThread(steps, isWatched), setting);
  await page.waitForTimeout(SETTLE_MS);
  return thread;
}

async function countDragWork(page: Page): Promise<number> {
  // React reports each commit to the hook of its developer tools.
  await page.addInitScript(() => {
    const onCommitFiberRoot = () => performance.mark("render");
    Object.assign(window, {
      __REACT_DEVTOOLS_GLOBAL_HOOK__: { supportsFiber: true, inject: () => 1, onCommitFiberRoot },
    });
    Storage.prototype.setItem = new Proxy(Storage.prototype.setItem, {
      apply: (setItem, storage, entry) => performance.mark("write") && Reflect.apply(setItem, storage, entry),
    });
  });
  await page.reload();
  const count = (name: string) => page.evaluate((mark) => performance.getEntriesByName(mark).length, name);
  await openThread(page, { steps: 5, isWatched: true });
  const bar = await page.locator("[data-active] [data-title-bar]").boundingBox();
  if (!bar || (await count("render")) === 0) throw new Error("The desktop did not render");
  await page.mouse.move(bar.x + bar.width / 3, bar.y + bar.height / 2);
  await page.mouse.down();
  await page.waitForTimeout(SETTLE_MS);
  await page.evaluate(() => performance.clearMarks());
  await page.mouse.move(bar.x + bar.width / 2, bar.y + 80, { steps: 40 });
  const renders = await count("render");
  await page.mouse.up();
  await page.waitForFunction(() => performance.getEntriesByName("write").length > 0);
  return renders + (await count("write"));
}
