import type { OffscreenPage } from "../../host/offscreen/offscreen-page";

/** After this time a picture is taken without the fonts and images that have not arrived. */
const CONTENT_TIMEOUT_MS = 5000;

/** Waits until a loaded page shows its fonts and images. */
export async function waitForContent(page: OffscreenPage): Promise<void> {
  await page.run(`(${contentArrived})(${CONTENT_TIMEOUT_MS})`);
}

/** Waits until a loaded page shows its fonts and images, and stops its animations where a still picture needs them. */
export async function waitUntilStill(page: OffscreenPage): Promise<void> {
  await waitForContent(page);
  await page.run(`(${stopAnimations})()`);
}

/** The names of the pictures that a loaded page shows as missing. */
export async function missingPictures(page: OffscreenPage): Promise<readonly string[]> {
  return (await page.run(`(${findMissing})(${CONTENT_TIMEOUT_MS})`)) as readonly string[];
}

/* These functions are serialised into the page, so they must not reference anything else in this module. */

async function contentArrived(timeoutMs: number): Promise<void> {
  document.body?.getBoundingClientRect(); // Web fonts start to load only when a layout needs them.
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
  return missing.map((address) =>
    address.startsWith("data:") ? "picture" : (address.split(/[/?#]/).findLast(Boolean) ?? ""),
  );
}

/** Shows the end of each animation that has one, and the start of the endless ones. */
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
