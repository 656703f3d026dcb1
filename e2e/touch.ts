import type { Locator, Page } from "playwright-core";
import { centerOf } from "../src/design/model/geometry";
import { restingBox } from "./resting-box";

export interface Point {
  readonly x: number;
  readonly y: number;
}

/**
 * Sends real touch events to a page, which also scroll it. Each move is a list of points, one per finger. All events
 * are sent together, because on a slow machine a pause before the first move would count as a long press.
 */
export async function touch(page: Page, ...moves: readonly (readonly Point[])[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const send = (type: "touchStart" | "touchMove" | "touchEnd", points: readonly Point[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints: points.map(({ x, y }, id) => ({ x, y, id })) });
  const [first = [], ...others] = moves;
  await Promise.all([
    send("touchStart", first),
    ...others.map((points) => send("touchMove", points)),
    send("touchEnd", []),
  ]);
  await session.detach();
}

/** Drags one finger in a straight line. */
export function drag(page: Page, from: Point, by: Partial<Point>, steps = 8): Promise<void> {
  const { x = 0, y = 0 } = by;
  const moves = Array.from({ length: steps + 1 }, (_, step) => [
    { x: from.x + (x * step) / steps, y: from.y + (y * step) / steps },
  ]);
  return touch(page, ...moves);
}

/** Drags a finger that starts in the middle of an element. */
export async function dragFrom(element: Locator, by: Partial<Point>): Promise<void> {
  await drag(element.page(), centerOf(await restingBox(element)), by);
}

/** Holds a finger on an element until `opened` is on the screen. */
export async function longPress(element: Locator, opened: Locator): Promise<void> {
  const page = element.page();
  const touchPoints = [centerOf(await restingBox(element))];
  const session = await page.context().newCDPSession(page);
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints });
  await opened.waitFor();
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await session.detach();
}
