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

/** Returns the work time of a wheel event at 10% zoom, with boards rendered as pictures and without boards. */
async function timeFarPan({ page, openDesign }: DesignWindow): Promise<{ pictures: number; live: number }> {
  await openDesign(largeDesign().filter(({ id }) => id !== "huge"));
  // Move the pointer away, because the board under it is not replaced by a picture.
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
  // Subtract the cost of input events, this script and empty frames, which is the same in both cases.
  await headerButton.hover();
  const overhead = await timePan(page, PAN_STEP_PX);
  return { pictures: pictures - overhead, live: live - overhead };
}

/**
 * Returns the mean work time of a wheel event while panning from one side of the page to the other. A shorter distance
 * would reveal no new boards, and a median would ignore the slow frames in which one appears.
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
