import type { DesignWindow } from "../e2e/design";
import { showAtZoom } from "../e2e/design-canvas";
import type { Benchmark } from "./benchmark";
import { medianTime, withWindow } from "./design-canvas";
import { largeDesign } from "./large-design";
import { startWorkClock } from "./work-clock";

const PAN_STEP_PX = 12;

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

/** The median work time of a wheel step at 10%, with pictures in place of the boards and without. */
async function timeFarPan({ page, openDesign }: DesignWindow): Promise<{ pictures: number; live: number }> {
  await openDesign(largeDesign().filter(({ id }) => id !== "huge"));
  const boards = page.locator("[data-design-artboard]");
  await showAtZoom(page, boards.nth(110), 0.1);
  const pan = async () => {
    const clock = await startWorkClock(page, "threadTicks");
    return medianTime(page, clock, (step) => page.mouse.wheel(PAN_STEP_PX * (step % 20 < 10 ? 1 : -1), 0));
  };
  await page.waitForFunction(
    () =>
      document.querySelectorAll("[data-design-artboard] > img").length >=
      document.querySelectorAll("[data-design-artboard]").length - 1,
    undefined,
    { timeout: 900_000 },
  );
  const pictures = await pan();
  await page.getByRole("button", { name: /^Prototype view/ }).click();
  await page.waitForFunction(
    () => !document.querySelector("[data-design-artboard]:empty, [data-design-artboard] > img"),
  );
  await page.getByLabel("Design canvas").hover();
  return { pictures, live: await pan() };
}
