import type { MascotBodyId } from "../bodies";
import { type Arm, type BodyGeometry, bodyGeometry, type Ellipse } from "./body-geometry";
import { createContext, fillBlurred, type Layer, PLUSH_VIEW_BOX, type Region, showRegion } from "./canvas";
import { adjustHsl, plushBase } from "./rgb";
import { shadeShape, type Vector } from "./shade-shape";

/** The properties that determine a body's pixels. */
export interface BodyLook {
  readonly body: MascotBodyId;
  readonly color: string;
  /** The width in pixels at which `PLUSH_VIEW_BOX` is rendered. */
  readonly resolution: number;
}

/** The rendered layers of a furry body, which each animation frame only has to copy. */
export interface BakedBody {
  /** The layer with the body and its feet. */
  readonly body: Layer;
  readonly arms: readonly [left: Layer, right: Layer];
}

const FUR = { length: 5, density: 1.9 };
/**
 * From this resolution on, strands may differ strongly in brightness. On smaller bodies, that would look like noise.
 */
const DETAILED_RESOLUTION = 400;
/** The direction towards the light: from the upper left, in front of the body. */
const LIGHT: Vector = [-0.3, -0.52, 0.78];
/** The space around a shape that its fur may need, in units. */
const FUR_MARGIN = 6;

/** Renders a body with its feet and arms. This takes several milliseconds, so results are cached. */
export function bakeBody({ body, color, resolution }: BodyLook): BakedBody {
  const geometry = bodyGeometry(body);
  const { box, path, arms, feet } = geometry;
  const pixelsPerUnit = resolution / PLUSH_VIEW_BOX.width;
  const base = plushBase(color);
  const seed = 131 * body.length + 17 * color.length;
  const variation = resolution < DETAILED_RESOLUTION ? 0.14 : 0.28;
  const shade = (
    shape: Path2D,
    region: Region,
    options: Omit<Parameters<typeof shadeShape>[3], "light" | "fur">,
    part = 0,
  ) =>
    shadeShape(
      shape,
      region,
      { pixelsPerUnit, resolution },
      { ...options, light: LIGHT, fur: { ...FUR, variation, seed: seed + part } },
    );

  const whole = regionAround([{ x: box.centreX, y: box.centreY, rx: box.width / 2, ry: box.height / 2 }, ...feet]);
  const bodyLayer = shade(path, whole, { color: base, puff: 0.24 * Math.min(box.width, box.height), round: 5 });
  const feetLayer = shade(ellipsesPath(feet), whole, { color: adjustHsl(base, 1.05, -0.04), puff: 9 }, 1);
  drawShadow(feetLayer, path, { color: "rgb(0 0 0 / 0.5)", radius: 5 * pixelsPerUnit, offsetY: 2 * pixelsPerUnit });
  drawShadow(bodyLayer, armShadows(geometry), { color: "rgb(0 0 0 / 0.34)", radius: 6 * pixelsPerUnit });

  const bakeArm = (arm: Arm, part: number): Layer => {
    const reach = Math.max(arm.rx, arm.ry);
    const region = regionAround([{ x: arm.x, y: arm.y, rx: reach, ry: reach }]);
    const options = { color: adjustHsl(base, 1.03, -0.01), puff: 0.9 * Math.min(arm.rx, arm.ry) };
    return mergeLayers([shade(ellipsesPath([arm]), region, options, part)]);
  };
  return { body: mergeLayers([feetLayer, bodyLayer]), arms: [bakeArm(arms[0], 5), bakeArm(arms[1], 6)] };
}

function ellipsesPath(all: readonly (Ellipse & Partial<Arm>)[]): Path2D {
  const path = new Path2D();
  for (const { x, y, rx, ry, turn = 0 } of all) {
    const part = new Path2D();
    part.ellipse(x, y, rx, ry, turn, 0, 2 * Math.PI);
    path.addPath(part);
  }
  return path;
}

function armShadows({ arms }: BodyGeometry): Path2D {
  return ellipsesPath(arms.map((arm) => ({ ...arm, x: arm.x - 3 * arm.side, y: arm.y + 2 })));
}

function regionAround(all: readonly Ellipse[]): Region {
  const x = Math.min(...all.map((ellipse) => ellipse.x - ellipse.rx)) - FUR_MARGIN;
  const y = Math.min(...all.map((ellipse) => ellipse.y - ellipse.ry)) - FUR_MARGIN;
  const right = Math.max(...all.map((ellipse) => ellipse.x + ellipse.rx)) + FUR_MARGIN;
  const bottom = Math.max(...all.map((ellipse) => ellipse.y + ellipse.ry)) + FUR_MARGIN;
  return { x, y, width: right - x, height: bottom - y };
}

/** Draws a soft shadow of `shape` onto the existing content of the layer. */
function drawShadow(layer: Layer, shape: Path2D, shadow: Parameters<typeof fillBlurred>[2]): void {
  const context = layer.image.getContext("2d");
  if (!context) return;
  context.save();
  showRegion(context, layer, layer.image.width / layer.width);
  context.globalCompositeOperation = "source-atop";
  fillBlurred(context, shape, shadow);
  context.restore();
}

/**
 * Copies layers of the same region to one canvas that is fast to draw. The source canvases are optimised for reading
 * pixels instead.
 */
function mergeLayers(layers: readonly [Layer, ...Layer[]]): Layer {
  const { width, height } = layers[0].image;
  const context = createContext(width, height);
  for (const { image } of layers) context.drawImage(image, 0, 0);
  return { ...layers[0], image: context.canvas };
}
