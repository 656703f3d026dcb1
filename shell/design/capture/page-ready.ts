import type { DrawingPage } from "../../host/drawing/drawing-page";

/** After this time a picture is taken without the fonts and images that have not arrived. */
const READY_TIMEOUT_MS = 5000;

/** Waits until a loaded page shows its fonts and images, and its animations stand still. */
export async function waitUntilReady(page: DrawingPage): Promise<void> {
  await page.run(`(${settleInPage})(${READY_TIMEOUT_MS})`);
}

/** Serialised into the page, so it must not reference anything else in this module. */
async function settleInPage(timeoutMs: number): Promise<void> {
  document.body?.getBoundingClientRect(); // Web fonts start to load only when a layout needs them.
  const images = [...document.images].map((image) => image.decode().catch(() => {}));
  const arrived = Promise.all([document.fonts.ready, ...images]);
  await Promise.race([arrived, new Promise((resolve) => setTimeout(resolve, timeoutMs))]);
  // A still picture shows the end of an animation that has one, and the start of an endless one.
  for (const animation of document.getAnimations()) {
    const isEndless = animation.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
    if (!isEndless) animation.finish();
    else {
      animation.pause();
      animation.currentTime = 0;
    }
  }
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
}
