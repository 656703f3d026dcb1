import type { Locator } from "playwright-core";
import type { Box } from "../src/design/model/geometry";

/**
 * Returns the element's bounding box once no transition or finite animation is running on the page. During one, a click
 * at the old position could hit another element.
 */
export function restingBox(element: Locator): Promise<Box> {
  return element.evaluate(async (node) => {
    for (;;) {
      const moves = document.getAnimations().filter(({ playState, effect }) => {
        return playState === "running" && Number.isFinite(effect?.getComputedTiming().endTime);
      });
      if (moves.length === 0) break;
      await Promise.allSettled(moves.map(({ finished }) => finished));
    }
    const { x, y, width, height } = node.getBoundingClientRect();
    return { x, y, width, height };
  });
}
