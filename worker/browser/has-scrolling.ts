import type { Frame } from "playwright-core";

/**
 * Whether users can scroll a page up and down, or sideways. They can't scroll most embedded adverts and players, nor
 * most pages behind a dialog, although scripts can.
 */
export async function hasScrolling(frame: Frame, isSideways = false): Promise<boolean> {
  if (frame.parentFrame() && (await (await frame.frameElement()).getAttribute("scrolling")) === "no") return false;
  return frame.evaluate((isHorizontal) => {
    const [page = "", body = page] = [document.documentElement, document.querySelector("body")]
      .filter((part) => part !== null)
      .map((part) => getComputedStyle(part)[isHorizontal ? "overflowX" : "overflowY"]);
    return !/hidden|clip/.test(page === "visible" ? body : page);
  }, isSideways);
}
