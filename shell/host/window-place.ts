import type { WindowBounds } from "./devtools-protocol";

export interface Rectangle {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface WindowPlace {
  readonly bounds: Rectangle;
  readonly state: WindowBounds["windowState"];
}
