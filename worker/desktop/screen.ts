import type { Picture } from "../tools/tool";
import type { Driver, Point, Rectangle, TextLine } from "./driver";

/** The maximum width of screenshots. Larger ones would be scaled down before they reach the agent's model. */
const MAX_WIDTH = 1440;
const MAX_HEIGHT = 1080;

/** A thread's view of the screen. All positions in the agent's calls are pixels of its latest screenshot. */
export class ScreenView {
  readonly #driver: Driver;
  /** The screen area of the latest screenshot, and its scale in screen pixels per image pixel. */
  #area: Rectangle = { x: 0, y: 0, w: 0, h: 0 };
  #scale = 1;
  /** The selected display, counted from 1; 0 means all displays. */
  #display = 0;

  constructor(driver: Driver) {
    this.#driver = driver;
  }

  get area(): Rectangle {
    return this.#area;
  }

  /** Takes a screenshot of one display, counted from 1, or of all displays (0). By default uses the same as before. */
  async takeScreen(display = this.#display): Promise<Picture> {
    const displays = await this.#driver.request("displays", {});
    const chosen = displays[display - 1];
    this.#display = chosen ? display : 0;
    return this.takePicture(chosen ?? boundingBox(displays));
  }

  /** Returns the position of each display in the latest screenshot. */
  async layout(): Promise<readonly (Rectangle & { readonly display: number })[]> {
    const displays = await this.#driver.request("displays", {});
    return displays.map((display, index) => ({ display: index + 1, ...this.toPicture(display) }));
  }

  async takePicture(area: Rectangle): Promise<Picture> {
    const limits = { maxWidth: MAX_WIDTH, maxHeight: MAX_HEIGHT };
    const { image, width, height } = await this.#driver.request("capture", { ...area, ...limits });
    this.#area = area;
    this.#scale = area.w / width;
    return { bytes: Buffer.from(image, "base64"), mime: "image/jpeg", width, height };
  }

  async readText(): Promise<readonly TextLine[]> {
    const lines = await this.#driver.request("readText", this.#area);
    return lines.map((line) => ({ ...line, ...this.toPicture(line) }));
  }

  toScreen({ x, y }: Point): Point {
    return { x: Math.round(this.#area.x + x * this.#scale), y: Math.round(this.#area.y + y * this.#scale) };
  }

  toPicture({ x, y, w, h }: Rectangle): Rectangle {
    const toPicturePixels = (value: number) => Math.round(value / this.#scale);
    return {
      x: toPicturePixels(x - this.#area.x),
      y: toPicturePixels(y - this.#area.y),
      w: toPicturePixels(w),
      h: toPicturePixels(h),
    };
  }
}

export function centerOf({ x, y, w, h }: Rectangle): Point {
  return { x: Math.round(x + w / 2), y: Math.round(y + h / 2) };
}

function boundingBox(areas: readonly Rectangle[]): Rectangle {
  const x = Math.min(...areas.map((area) => area.x));
  const y = Math.min(...areas.map((area) => area.y));
  const right = Math.max(...areas.map((area) => area.x + area.w));
  const bottom = Math.max(...areas.map((area) => area.y + area.h));
  return { x, y, w: right - x, h: bottom - y };
}
