import type { Locator, Page } from "playwright-core";
import { expect } from "vitest";
import type { DesignNodeInput, DesignStyle } from "../shared/design/types";
import { type Box, centerOf, type Point } from "../src/design/model/geometry";

export function frame(id: string, style: DesignStyle, children: readonly DesignNodeInput[] = []): DesignNodeInput {
  return { id, type: "frame", name: id, style, children };
}

/** The style of a grey, absolutely placed box. */
export function placed(left: number, top: number, width: number, height: number): DesignStyle {
  const lengths = Object.entries({ left, top, width, height }).map(([name, value]) => [name, `${value}px`]);
  return { position: "absolute", "background-color": "#d9d9d9", ...Object.fromEntries(lengths) };
}

export function layer(page: Page, id: string, board?: string): Locator {
  return page.locator(`[data-design-artboard${board ? `="${board}"` : ""}] [data-node="${id}"]`);
}

/** The bounding box that the browser reports. */
export function boxOf(locator: Locator): Promise<Box> {
  return locator.evaluate((element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x, y, width, height };
  });
}

export async function centerOn(locator: Locator): Promise<Point> {
  return centerOf(await boxOf(locator));
}

export async function expectBox(locator: Locator, expected: Partial<Box>, tolerance = 0.6): Promise<void> {
  const misses = async () => {
    const box: Record<string, number> = { ...(await boxOf(locator)) };
    return Object.entries(expected)
      .filter(([name, value]) => !(Math.abs((box[name] ?? Number.NaN) - value) <= tolerance))
      .map(([name, value]) => `${name} is ${box[name]}, not ${value}`);
  };
  await expect.poll(misses).toEqual([]);
}

interface DragOptions {
  /** Held from just after the press until the release. */
  readonly keys?: readonly string[];
  readonly beforeRelease?: () => Promise<unknown>;
}

export async function drag(page: Page, from: Point, by: Point, { keys = [], beforeRelease }: DragOptions = {}) {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  for (const key of keys) await page.keyboard.down(key);
  await page.mouse.move(from.x + by.x, from.y + by.y, { steps: 4 });
  await beforeRelease?.();
  await page.mouse.up();
  for (const key of keys) await page.keyboard.up(key);
}

export function zoomOf(page: Page): Promise<number> {
  return page
    .locator("[data-design-artboard]")
    .first()
    .evaluate((board) => board.getBoundingClientRect().width / board.clientWidth);
}

/** Sets the zoom with the wheel, and pans the element to the middle of the canvas. */
export async function showAtZoom(page: Page, element: Locator, zoom: number): Promise<void> {
  const middle = await centerOn(page.getByLabel("Design canvas"));
  await page.mouse.move(middle.x, middle.y);
  const at = await centerOn(element);
  await page.mouse.wheel(at.x - middle.x, at.y - middle.y);
  await expect.poll(async () => (await centerOn(element)).x).toBeCloseTo(middle.x, -1);
  await page.keyboard.down("Control");
  await page.mouse.wheel(0, -100 * Math.log(zoom / (await zoomOf(page))));
  await page.keyboard.up("Control");
  await expect.poll(() => zoomOf(page)).toBeCloseTo(zoom, 3);
}
