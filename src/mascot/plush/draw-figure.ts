import type { Accessory, Wearer } from "./accessories/accessory";
import type { BakedBody } from "./bake-body";
import { type Arm, type BodyGeometry, bodyGeometry } from "./body-geometry";
import { type Brush, circle } from "./brush";
import type { Layer } from "./canvas";
import { drawFace } from "./plush-face";
import type { PlushFigure, PlushLook } from "./plush-look";
import { adjustHsl, cssColor, plushBase } from "./rgb";
import { drawStateSymbol } from "./state-symbols";

interface FigureOptions {
  readonly accessory?: Accessory;
  /** The body's rendered layers; undefined until they are baked. */
  readonly baked?: BakedBody;
  readonly pixelsPerUnit: number;
  /** The colour of state symbols. */
  readonly ink: string;
  /** Whether to leave out the shadows on the face and the state symbol. */
  readonly isSmall: boolean;
}

/** Draws a plush mascot without its particles, from back to front. */
export function drawFigure(brush: Brush, look: PlushLook, figure: PlushFigure, options: FigureOptions): void {
  const { accessory, baked, pixelsPerUnit, ink, isSmall } = options;
  const { pose, phase, raised } = figure;
  const body = bodyGeometry(look.body);
  const wearer: Wearer = { ...figure, brush, body, color: look.color, state: look.state };
  const drawAccessoryLayer = (draw: () => void) => brush.drawAt({ x: 0, y: 0, opacity: figure.accessoryOpacity }, draw);

  drawGroundShadow(brush, body, pose.y);
  moveBody(brush, body, figure, () => {
    if (accessory?.drawBehindBody) drawAccessoryLayer(() => accessory.drawBehindBody?.(wearer));
    if (baked) drawLayer(brush, baked.body);
    else drawPlainBody(brush, body, look.color);
    if (accessory?.drawBehindFace) drawAccessoryLayer(() => accessory.drawBehindFace?.(wearer));
    const face = drawFace(
      brush,
      body,
      {
        expression: figure.expression,
        eyes: look.eyes,
        openness: figure.openness,
        gaze: pose.gaze,
        magnified: (accessory?.magnifies ?? 0) * raised,
        speech: figure.speech,
        hasShadow: !isSmall,
      },
      pixelsPerUnit,
    );
    const facing = { ...wearer, face };
    if (accessory?.drawBehindArms) drawAccessoryLayer(() => accessory.drawBehindArms?.(facing));
    if (baked)
      for (const index of [0, 1] as const) drawArm(brush, body.arms[index], baked.arms[index], figure.arms[index]);
    if (accessory?.drawInFront) drawAccessoryLayer(() => accessory.drawInFront?.(facing));
    if (pose.symbol && !isSmall) drawStateSymbol(brush, body.box, pose.symbol, ink, phase);
  });
}

/** Draws the body's shadow on the ground, smaller and paler while the body is in the air. */
function drawGroundShadow(brush: Brush, { box, feet }: BodyGeometry, y: number): void {
  const lift = Math.min(Math.max(-y / 16, 0), 1);
  const radius = box.width / 2;
  const { context } = brush;
  brush.drawAt({ x: box.centreX, y: box.y1 + 0.6 * feet[0].ry }, () => {
    context.scale(1 - 0.2 * lift, 0.16);
    const shadow = `rgb(20 20 30 / ${0.2 * (1 - 0.6 * lift)})`;
    brush.fill(brush.radial([0, 0, 0], [0, 0, radius], shadow, "rgb(20 20 30 / 0)"), circle(0, 0, radius));
  });
}

/**
 * Applies the body's pose to everything that `draw` draws. The movement is relative to the middle of the body's base.
 */
function moveBody({ context }: Brush, { box }: BodyGeometry, { pose, size }: PlushFigure, draw: () => void): void {
  context.save();
  context.translate(box.centreX + pose.x, box.y1 + pose.y);
  context.rotate((pose.turn * Math.PI) / 180);
  context.scale(pose.scaleX * size, pose.scaleY * size);
  context.translate(-box.centreX, -box.y1);
  draw();
  context.restore();
}

function drawLayer({ context }: Brush, { image, x, y, width, height }: Layer): void {
  context.drawImage(image, x, y, width, height);
}

/** Draws a body without fur, which is shown until the furry one is baked. */
function drawPlainBody(brush: Brush, { path, box }: BodyGeometry, color: string): void {
  const base = plushBase(color);
  const [light, dark] = [cssColor(adjustHsl(base, 1, 0.06)), cssColor(adjustHsl(base, 1, -0.08))];
  brush.fill(brush.gradient([box.x1, box.y0], [box.x0, box.y1], light, dark), path);
}

function drawArm(brush: Brush, { side, pivotX, pivotY }: Arm, layer: Layer, degrees: number): void {
  brush.drawAt({ x: pivotX, y: pivotY, turn: (-side * degrees * Math.PI) / 180 }, () => {
    brush.context.translate(-pivotX, -pivotY);
    drawLayer(brush, layer);
  });
}
