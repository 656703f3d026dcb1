import type { PageMessages } from "./page-messages";
import type { Pixels } from "./tray-icon";

/**
 * Renders an image from the app's origin as a square icon. The page does the scaling, because the browser supports
 * every image format.
 */
export async function renderIcon(page: Pick<PageMessages, "run">, path: string, size: number): Promise<Pixels> {
  const pixels = await page.run(`(async () => {
    const response = await fetch(${JSON.stringify(path)});
    const size = { resizeWidth: ${size}, resizeHeight: ${size}, resizeQuality: "high" };
    const canvas = new OffscreenCanvas(${size}, ${size}).getContext("2d");
    canvas.drawImage(await createImageBitmap(await response.blob(), size), 0, 0);
    return [...canvas.getImageData(0, 0, ${size}, ${size}).data];
  })()`);
  if (!Array.isArray(pixels)) throw new Error(`tray icon missing at ${path}`);
  return { width: size, height: size, data: Uint8Array.from(pixels, Number) };
}
