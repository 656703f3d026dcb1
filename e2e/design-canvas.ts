import type { Locator, Page } from "playwright-core";
import type { DesignNodeInput, DesignStyle } from "../shared/design/types";
import { type Box, centerOf, type Point } from "../src/design/model/geometry";

export function frame(id: string, style: DesignStyle, children: readonly DesignNodeInput[] = []): DesignNodeInput {
  return { id, type: "frame", name: id, style, children };
}

/** Returns the style of a grey box with an absolute position. */
export function placed(left: number, top: number, width: number, height: number): DesignStyle {
  const lengths = Object.entries({ left, top, width, height }).map(([name, value]) => [name, `${value}px`]);
  return { position: "absolute", "background-color": "#d9d9d9", ...Object.fromEntries(lengths) };
}

export function layer(page: Page, id: string, board?: string): Locator {
  return page.locator(`[data-design-artboard${board ? `="${board}"` : ""}] [data-node="${id}"]`);
}

/** Runs an action and waits for the hint that it shows. Starts to wait first, because a hint soon disappears. */
export async function expectHint(page: Page, text: string, action: () => Promise<unknown>): Promise<void> {
  await Promise.all([page.getByRole("status").getByText(text).waitFor(), action()]);
}

export async function boxOf(locator: Locator): Promise<Box> {
  const box = await locator.evaluate((element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return element.isConnected && { x, y, width, height };
  });
  // The canvas replaces a board's element when it switches between layers and a picture. Then measure the new one.
  return box || boxOf(locator);
}

export async function centerOn(locator: Locator): Promise<Point> {
  return centerOf(await boxOf(locator));
}

interface DragOptions {
  /** The keys to hold from the mouse press until the release. */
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

export async function zoomOf(page: Page): Promise<number> {
  const board = page.locator("[data-design-artboard]").first();
  const zoom = await board.evaluate((element) => element.getBoundingClientRect().width / element.clientWidth);
  return zoom || zoomOf(page); // NaN if the canvas has just replaced the board's element
}

/** Moves the element to the centre of the canvas and sets the zoom, using the mouse wheel for both. */
export async function showAtZoom(page: Page, element: Locator, zoom: number): Promise<void> {
  // Wait for the next frame, in which a new selection scrolls into view.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
  const middle = await centerOn(page.getByLabel("Design canvas"));
  const at = await centerOn(element);
  const zoomDelta = -100 * Math.log(zoom / (await zoomOf(page)));
  const steps = Math.ceil(Math.abs(zoomDelta) / 20); // One event changes the zoom by a factor of 1.25 at most.
  await page.mouse.move(middle.x, middle.y);
  await page.mouse.wheel(at.x - middle.x, at.y - middle.y);
  await page.keyboard.down("Control");
  for (let step = 0; step < steps; step++) await page.mouse.wheel(0, zoomDelta / steps);
  await page.keyboard.up("Control");
  const shown = await element.elementHandle();
  await page.waitForFunction(
    ({ shown, middle, zoom }) => {
      const board = document.querySelector("[data-design-artboard]");
      const { x = 0, y = 0, width = 0, height = 0 } = shown?.getBoundingClientRect() ?? {};
      const isCentred = Math.hypot(x + width / 2 - middle.x, y + height / 2 - middle.y) < 1 + zoom;
      // When a board is replaced by its picture, its layers are removed.
      if (!board || (shown?.isConnected && !isCentred)) return false;
      return Math.abs(board.getBoundingClientRect().width / board.clientWidth - zoom) < 0.001;
    },
    { shown, middle, zoom },
  );
}

/** Converts a position on a board, in design pixels, to window coordinates. */
export async function pointOnBoard(page: Page, x: number, y: number, board = "home"): Promise<Point> {
  const corner = await boxOf(page.locator(`[data-design-canvas] [data-design-artboard="${board}"]`));
  const zoom = await zoomOf(page);
  return { x: corner.x + x * zoom, y: corner.y + y * zoom };
}

/** Clicks a point of the board "home", with Shift to add to the selection. */
export async function clickBoard(page: Page, x: number, y: number, { shift = false, clickCount = 1 } = {}) {
  const at = await pointOnBoard(page, x, y);
  if (shift) await page.keyboard.down("Shift");
  await page.mouse.click(at.x, at.y, { clickCount });
  if (shift) await page.keyboard.up("Shift");
}
