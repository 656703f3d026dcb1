import type { Page } from "playwright-core";
import type { DesignWindow } from "../e2e/design";
import { showAtZoom } from "../e2e/design-canvas";
import type { Benchmark } from "./benchmark";
import { withWindow } from "./design-canvas";
import { largeDesign } from "./large-design";
import { startWorkClock } from "./work-clock";

const PAN_STEP_PX = 24;
const PAN_STEPS = 120;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "panning over 200 boards at 10% as pictures against the same boards drawn live",
    limit: 0.2,
    measure: () =>
      withWindow(async (window) => {
        const { pictures, live } = await timeFarPan(window);
        return pictures / live;
      }),
  },
];

/** The work time of a wheel step at 10%, with pictures in place of the boards and without. */
async function timeFarPan({ page, openDesign }: DesignWindow): Promise<{ pictures: number; live: number }> {
  await openDesign(largeDesign().filter(({ id }) => id !== "huge"));
  // The first view shows the whole page, and the board under the pointer is live.
  await page.mouse.move(0, 0);
  await page.waitForFunction(() => !document.querySelector("[data-design-artboard]:not(:has(> img))"), undefined, {
    timeout: 900_000,
  });
  await showAtZoom(page, page.locator('[data-design-artboard="board-101"]'), 0.1);
  const pictures = await timePan(page, PAN_STEP_PX);
  const headerButton = page.getByRole("button", { name: /^Prototype view/ });
  await headerButton.click();
  await page.waitForFunction(
    () => !document.querySelector("[data-design-artboard]:empty, [data-design-artboard] > img"),
  );
  await page.getByLabel("Design canvas").hover();
  const live = await timePan(page, -PAN_STEP_PX);
  // Input events, calls of this script and empty frames cost the same in both cases, and draw no board.
  await headerButton.hover();
  const overhead = await timePan(page, PAN_STEP_PX);
  return { pictures: pictures - overhead, live: live - overhead };
}

/**
 * The mean work time of a wheel step on the way from one side of the page to the other. A shorter way would bring no
 * board into view, and a median would leave out the slow frames, in which one does.
 */
async function timePan(page: Page, stepPx: number): Promise<number> {
  const clock = await startWorkClock(page, "threadTicks");
  const before = await clock();
  for (let step = 0; step < PAN_STEPS; step++) {
    await page.mouse.wheel(stepPx, 0);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  return ((await clock()) - before) / PAN_STEPS;
}
