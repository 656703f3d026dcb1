import type { OffscreenPage } from "../../host/offscreen/offscreen-page";
import { pictureName } from "./picture-name";

/** How long to wait for fonts and images before taking a picture without them. */
const CONTENT_TIMEOUT_MS = 5000;

/** Waits until the fonts and images of a loaded page have arrived. */
export async function waitForContent(page: OffscreenPage): Promise<void> {
  await page.run(`(${awaitContent})(${CONTENT_TIMEOUT_MS})`);
}

/**
 * Waits until the fonts and images of a loaded page have arrived, and stops its animations at a state that suits a
 * still picture.
 */
export async function waitUntilStill(page: OffscreenPage): Promise<void> {
  await waitForContent(page);
  await page.run(`(${stopAnimations})()`);
}

/** Returns the names of images that failed to load in the page. */
export async function missingPictures(page: OffscreenPage): Promise<readonly string[]> {
  const addresses = (await page.run(`(${findMissing})(${CONTENT_TIMEOUT_MS})`)) as readonly string[];
  return addresses.map(pictureName);
}

/* These functions are serialised into the page, so they must not reference anything else in this module. */

async function awaitContent(timeoutMs: number): Promise<void> {
  // Forces a layout, because web fonts only start to load when a layout needs them.
  document.body?.getBoundingClientRect();
  const images = [...document.images].map((image) => image.decode());
  const arrived = Promise.allSettled([document.fonts.ready, ...images]);
  await Promise.race([arrived, new Promise((resolve) => setTimeout(resolve, timeoutMs))]);
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
}

async function findMissing(timeoutMs: number): Promise<string[]> {
  const addresses = new Set(Array.from(document.images, ({ src }) => src));
  for (const element of document.querySelectorAll("*")) {
    for (const [, address = ""] of getComputedStyle(element).backgroundImage.matchAll(/url\("([^"]*)"\)/g)) {
      addresses.add(address);
    }
  }
  const missing: string[] = [];
  const checks = Array.from(addresses).map(async (address) => {
    const image = new Image();
    image.src = address;
    const loaded = image.decode().then(
      () => true,
      () => false,
    );
    const late = new Promise<boolean>((resolve) => setTimeout(() => resolve(false), timeoutMs));
    if (!(await Promise.race([loaded, late]))) missing.push(address);
  });
  await Promise.all(checks);
  return missing;
}

/** Stops finite animations at their end, and endless ones at their start. */
async function stopAnimations(): Promise<void> {
  const animations = document.getAnimations();
  if (animations.length === 0) return;
  for (const animation of animations) {
    const isEndless = animation.effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
    if (!isEndless) animation.finish();
    else {
      animation.pause();
      animation.currentTime = 0;
    }
  }
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
}
