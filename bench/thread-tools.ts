import type { Plugin } from "vite";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import { startStreaming } from "./streaming";
import type { SwitcherTimes } from "./thread-switcher-page";

const SWITCHER_RUNS = 3;
const STREAM_RUNS = 3;

declare global {
  var hidesThreadTools: boolean | undefined;
}

export const benchmarks: readonly Benchmark[] = [
  { name: "opening the thread switcher with 2,000 threads against 20", limit: 2, measure: () => switcherRatio("open") },
  {
    name: "a key in the switcher's search with 2,000 threads against 20",
    limit: 2,
    measure: () => switcherRatio("key"),
  },
  {
    name: "a streamed word with the header's controls against without them",
    limit: 1.05,
    measure: () =>
      withPage(
        "thread-page",
        async (page) => {
          const stream = await startStreaming(page);
          const streamWith = async (hasTools: boolean) => {
            await page.evaluate((hides) => Object.assign(globalThis, { hidesThreadTools: hides }) && null, !hasTools);
            return stream(20);
          };
          await streamWith(true); // warm-up run
          const withTools: number[] = [];
          const without: number[] = [];
          for (let run = 0; run < STREAM_RUNS; run++) {
            without.push(await streamWith(false));
            withTools.push(await streamWith(true));
          }
          return Math.min(...withTools) / Math.min(...without);
        },
        [switchableControls()],
      ),
  },
];

function switcherRatio(action: keyof SwitcherTimes): Promise<number> {
  return withPage("thread-switcher-page", async (page) => {
    const time = async (count: number) =>
      (await page.evaluate((wanted) => globalThis.timeSwitcher(wanted), count))[action];
    await time(20); // Loads the popover's code.
    const ratios: number[] = [];
    for (let run = 0; run < SWITCHER_RUNS; run++) ratios.push((await time(2000)) / (await time(20)));
    return median(ratios);
  });
}

/** A Vite plugin that hides the controls on the right of the header while `hidesThreadTools` is set. */
function switchableControls(): Plugin {
  return {
    name: "switchable-controls",
    enforce: "pre",
    transform(code, id) {
      if (!id.endsWith("/header-controls.tsx")) return undefined;
      const switchable = code.replace(
        /function HeaderControls\(.*\) \{/,
        "$& if (globalThis.hidesThreadTools) return null;",
      );
      if (switchable === code) throw new Error("HeaderControls was not found");
      return switchable;
    },
  };
}
