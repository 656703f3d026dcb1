import type { CDPSession } from "playwright-core";
import { startDesignWindow } from "../e2e/design";
import { canShowWindows } from "../e2e/display";
import { prepareScreens, SCREENS } from "../e2e/every-screen";
import type { Benchmark } from "./benchmark";

const ROUNDS = 20;
const METRICS = ["JSHeapUsedSize", "Nodes", "JSEventListeners"];

/** Empty when there is no display to open a window on. */
export const benchmarks: readonly Benchmark[] = canShowWindows
  ? [
      {
        name: "screens: heap, DOM nodes and listeners after opening every screen 20 times, against once (the largest)",
        limit: 1.1,
        async measure() {
          const window = await startDesignWindow();
          try {
            const { page } = window;
            await prepareScreens(window);
            const session = await page.context().newCDPSession(page);
            await session.send("Performance.enable");
            const visitAll = async () => {
              for (const visit of Object.values(SCREENS)) await visit(page);
            };
            await visitAll();
            const first = await readMetrics(session);
            for (let round = 1; round < ROUNDS; round++) await visitAll();
            const last = await readMetrics(session);
            return Math.max(...last.map((value, index) => value / (first[index] ?? 0)));
          } finally {
            await window.stop();
          }
        },
      },
    ]
  : [];

async function readMetrics(session: CDPSession): Promise<readonly number[]> {
  // What a finaliser releases goes with the next collection.
  for (let run = 0; run < 3; run++) await session.send("HeapProfiler.collectGarbage");
  const { metrics } = await session.send("Performance.getMetrics");
  return METRICS.map((name) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN);
}
