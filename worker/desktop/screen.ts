import type { Picture } from "../tools/tool";
import type { Driver, Point, Rectangle, TextLine } from "./driver";

/** Larger pictures would be shrunk on their way to the agent's model. */
const MAX_WIDTH = 1440;
const MAX_HEIGHT = 1080;

/** What a thread looks at. All positions that agents pass and get are pixels of its latest picture. */
export class ScreenView {
  readonly #driver: Driver;
  /** The area of the latest picture, and how many screen pixels one of its pixels stands for. */
  #area: Rectangle = { x: 0, y: 0, w: 0, h: 0 };
  #scale = 1;
  /** The display that the thread stays on; 0 for all of them. */
  #display = 0;

  constructor(driver: Driver) {
    this.#driver = driver;
  }

  get area(): Rectangle {
    return this.#area;
  }

  /** Takes a picture of one display, counted from 1, or of all. Without a number, of the same as before. */
  async takeScreen(display = this.#display): Promise<Picture> {
    const displays = await this.#driver.request("displays", {});
    const chosen = displays[display - 1];
    this.#display = chosen ? display : 0;
    return this.take(chosen ?? surrounding(displays));
  }

  /** Returns where each display is in the latest picture. */
  async layout(): Promise<readonly (Rectangle & { readonly display: number })[]> {
    const displays = await this.#driver.request("displays", {});
    return displays.map((display, index) => ({ display: index + 1, ...this.toPicture(display) }));
  }

  async take(area: Rectangle): Promise<Picture> {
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
    const shrink = (value: number) => Math.round(value / this.#scale);
    return { x: shrink(x - this.#area.x), y: shrink(y - this.#area.y), w: shrink(w), h: shrink(h) };
  }
}

export function centerOf({ x, y, w, h }: Rectangle): Point {
  return { x: Math.round(x + w / 2), y: Math.round(y + h / 2) };
}

function surrounding(areas: readonly Rectangle[]): Rectangle {
  const x = Math.min(...areas.map((area) => area.x));
  const y = Math.min(...areas.map((area) => area.y));
  const right = Math.max(...areas.map((area) => area.x + area.w));
  const bottom = Math.max(...areas.map((area) => area.y + area.h));
  return { x, y, w: right - x, h: bottom - y };
}
