/*
 * Browsers write conic, repeating and translucent gradients to a PDF as functions. Some viewers, such as that of
 * Firefox, cannot evaluate these and show a pink area. Images work in all viewers.
 */
import type { OffscreenPage } from "../../host/offscreen/offscreen-page";

/** Replaces such gradients in a loaded page by pictures of them. */
export async function drawGradients(page: OffscreenPage): Promise<void> {
  await page.run(`(${gradientsToPictures})()`);
}

/* Serialised into the page, so it must not reference anything else in this module. */
async function gradientsToPictures(): Promise<void> {
  const maxPixels = 8_000_000;
  const isFunction = /^(?:repeating-|conic-)|^\w+-gradient\(.*(?:rgba\(|\/ )/;
  const fillsBox = /^(?:auto(?: auto)?|100% 100%|cover|contain)$/;

  async function pictureOf(gradient: string, width: number, height: number): Promise<string> {
    const scale = Math.min(2, Math.sqrt(maxPixels / (width * height)));
    const [canvas, image] = [document.createElement("canvas"), new Image()];
    Object.assign(canvas, { width: Math.ceil(width * scale), height: Math.ceil(height * scale) });
    const box = `<div xmlns="http://www.w3.org/1999/xhtml" style="height:${height}px;background:${gradient}"></div>`;
    const size = `width="${canvas.width}" height="${canvas.height}" viewBox="0 0 ${width} ${height}"`;
    const drawing = `<foreignObject width="${width}" height="${height}">${box}</foreignObject>`;
    image.src = `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${drawing}</svg>`)}`;
    await image.decode();
    canvas.getContext("2d")?.drawImage(image, 0, 0);
    image.src = canvas.toDataURL();
    await image.decode();
    return `url("${image.src}")`;
  }

  for (const element of document.querySelectorAll<HTMLElement>("#export *")) {
    const { clientWidth: width, clientHeight: height } = element;
    const { backgroundImage, backgroundSize } = getComputedStyle(element);
    if (!backgroundImage.includes("gradient(") || width === 0 || height === 0) continue;
    const layers =
      backgroundImage.match(/url\("(?:\\.|[^"\\])*"\)|none|[\w-]+\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\)/g) ?? [];
    const given = backgroundSize.split(", ");
    const sizes = layers.map((_layer, index) => given[index % given.length] ?? "auto");
    const isDrawn = layers.map((layer, index) => isFunction.test(layer) && fillsBox.test(sizes[index] ?? ""));
    if (!isDrawn.includes(true)) continue;
    const drawn = await Promise.allSettled(
      layers.map((layer, index) => (isDrawn[index] ? pictureOf(layer, width, height) : layer)),
    );
    const images = drawn.map((result, index) => (result.status === "fulfilled" ? result.value : layers[index]));
    element.style.backgroundImage = images.join(", ");
    element.style.backgroundSize = sizes.map((size, index) => (isDrawn[index] ? "100% 100%" : size)).join(", ");
  }
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
}
