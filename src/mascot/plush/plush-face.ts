import type { MascotEyes } from "../appearance";
import type { Expression } from "../face/expression";
import { centreOf, type Point } from "../face/eye";
import { FACE_CENTRE, GAZE_TRAVEL } from "../face/frames";
import { MOUTH_STROKE, type Mouth, mouthPlacement } from "../face/mouths";
import type { BodyGeometry, Ellipse } from "./body-geometry";
import { type Brush, circle, combinePaths, ellipse, polygon, polyline } from "./brush";

/** The positions of the face's parts as drawn, from which accessories are placed. */
export interface FacePlaces {
  readonly eyes: readonly [left: Ellipse, right: Ellipse];
  readonly mouth: { readonly x: number; readonly y: number };
}

export interface FaceLook {
  readonly expression: Expression;
  readonly eyes: MascotEyes;
  /** How far the eyes are open, from 0 to 1. */
  readonly openness: number;
  /** The gaze direction, from -1 to 1 on each axis. */
  readonly gaze: Point;
  /** The enlargement of the eye under a magnifier, as a fraction of its size. */
  readonly magnified: number;
  /** The shape of a speaking mouth. Without it, the mouth is a closed line. */
  readonly speech?: Speech;
  /** Whether the eyes and the mouth cast a soft shadow. */
  readonly hasShadow: boolean;
}

export interface Speech {
  /** How far the jaw is open, from 0 to 1. */
  readonly jaw: number;
  /** How much the lips are rounded, from 0 to 1. */
  readonly rounding: number;
}

const GLOSSY_EYE_SCALE = 1.08;
const OPEN_JAW = 0.05;
const INK = { eye: "#120c0b", mouth: "#1b1210", cavity: "#2a0e0d", tongue: "#e2737c" };

export function drawFace(brush: Brush, body: BodyGeometry, look: FaceLook, pixelsPerUnit: number): FacePlaces {
  const toBody = faceMapping(body.anchor, look.gaze);
  const outlines = look.expression.eyes.map((eye, index) => {
    const [x, y] = centreOf(eye);
    const scale = (1 + (index === 1 ? look.magnified : 0)) * (look.eyes === "glossy" ? GLOSSY_EYE_SCALE : 1);
    return eye.map((point) => toBody([x + (point[0] - x) * scale, y + (point[1] - y) * look.openness * scale]));
  });
  const [left, right] = [boundsOf(outlines[0] ?? []), boundsOf(outlines[1] ?? [])];
  const eyes = outlines.map(polygon);
  const mouth = shapeMouth(look, toBody, body.anchor.scale);

  brush.drawInside(body.path, () => {
    if (look.eyes === "simple") {
      for (const eye of eyes) brush.fill("#fff", eye);
      mouth.draw(brush, "#fff", 1);
      return;
    }
    if (look.hasShadow) drawSoftly(brush, combinePaths(...eyes), mouth, pixelsPerUnit);
    for (const [index, eye] of eyes.entries()) drawGlossyEye(brush, eye, index === 0 ? left : right, look.openness);
    mouth.draw(brush, INK.mouth, 0.95);
    mouth.drawShine(brush);
  });
  return { eyes: [left, right], mouth: mouth.centre };
}

function faceMapping({ x, y, scale }: BodyGeometry["anchor"], gaze: Point): (point: Point) => Point {
  const shift = [gaze[0] * GAZE_TRAVEL[0] - FACE_CENTRE[0], gaze[1] * GAZE_TRAVEL[1] - FACE_CENTRE[1]] as const;
  return (point) => [x + scale * (point[0] + shift[0]), y + scale * (point[1] + shift[1])];
}

function boundsOf(outline: readonly Point[]): Ellipse {
  const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)];
  const [x0, x1, y0, y1] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  return { x: (x0 + x1) / 2, y: (y0 + y1) / 2, rx: (x1 - x0) / 2, ry: (y1 - y0) / 2 };
}

function drawSoftly(brush: Brush, eyes: Path2D, mouth: MouthShape, pixelsPerUnit: number): void {
  const { context } = brush;
  context.shadowColor = "rgb(0 0 0 / 0.35)";
  context.shadowBlur = 4.5 * pixelsPerUnit;
  context.shadowOffsetY = 1.2 * pixelsPerUnit;
  brush.fill(INK.eye, eyes);
  mouth.draw(brush, INK.mouth, 0.95);
  context.shadowColor = "transparent";
}

function drawGlossyEye(brush: Brush, outline: Path2D, { x, y, rx, ry }: Ellipse, openness: number): void {
  const iris = brush.radial(
    [x - 0.2 * rx, y - 0.3 * ry, 0],
    [x, y, 1.25 * Math.max(rx, ry)],
    "#4a332d",
    [0.55, "#1c1210"],
    "#060404",
  );
  brush.fill(iris, outline);
  brush.stroke("rgb(0 0 0 / 0.55)", 1.1, outline);
  if (openness <= 0.45 || ry <= 3) return;
  const size = Math.min(rx, ry);
  brush.drawInside(outline, () => {
    brush.fill("rgb(255 255 255 / 0.96)", ellipse(x + 0.3 * rx, y - 0.38 * ry, 0.27 * size, 0.25 * size));
    brush.fill("rgb(255 255 255 / 0.35)", circle(x - 0.32 * rx, y + 0.42 * ry, 0.11 * size));
    const reflection = ellipse(x, y, 0.78 * rx, 0.78 * ry, 0, 0.35 * Math.PI, 0.75 * Math.PI);
    brush.stroke("rgb(180 200 230 / 0.18)", 0.18 * size, reflection);
  });
}

interface MouthShape {
  readonly centre: { readonly x: number; readonly y: number };
  /** Draws the mouth. `weight` scales the usual line width. */
  draw(brush: Brush, color: string, weight: number): void;
  drawShine(brush: Brush): void;
}

function shapeMouth({ expression, speech }: FaceLook, toBody: (point: Point) => Point, scale: number): MouthShape {
  const [restWidth, bend, gap, tilt] = expression.mouth;
  const halfWidth = restWidth * (speech ? 1 + speech.jaw * (0.18 - 0.36 * speech.rounding) : 1);
  const mouth: Mouth = [halfWidth, bend, gap, tilt];
  const { x, y, angle } = mouthPlacement(expression.eyes, mouth);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const pointOnMouth = (dx: number, dy: number) => toBody([x + dx * cos - dy * sin, y + dx * sin + dy * cos]);
  const lineWidth = MOUTH_STROKE * scale;
  const [left, middle, right] = [pointOnMouth(-halfWidth, 0), pointOnMouth(0, bend), pointOnMouth(halfWidth, 0)];
  const centre = { x: pointOnMouth(0, 0)[0], y: pointOnMouth(0, 0)[1] };

  if (!speech || speech.jaw <= OPEN_JAW) {
    const line = new Path2D(`M${left.join(" ")}Q${middle.join(" ")} ${right.join(" ")}`);
    const pointAt = (part: number): Point => {
      const curveAlong = (axis: 0 | 1) =>
        (1 - part) ** 2 * left[axis] + 2 * part * (1 - part) * middle[axis] + part ** 2 * right[axis];
      return [curveAlong(0), curveAlong(1) - 0.22 * lineWidth];
    };
    const shine = polyline(Array.from({ length: 15 }, (_, index) => pointAt(0.22 + 0.04 * index)));
    return {
      centre,
      draw: (brush, color, weight) => brush.stroke(color, weight * lineWidth, line),
      drawShine: (brush) => brush.stroke("rgb(255 255 255 / 0.32)", 0.22 * lineWidth, shine),
    };
  }

  const { jaw } = speech;
  const depth = 0.5 * Math.max(2, bend) + 30 * jaw;
  const upperLip = pointOnMouth(0, bend * (1 - 0.6 * jaw));
  const lowerLip = [pointOnMouth(0.95 * halfWidth, depth), pointOnMouth(-0.95 * halfWidth, depth)];
  const opening = new Path2D(
    `M${left.join(" ")}Q${upperLip.join(" ")} ${right.join(" ")}C${lowerLip.flat().join(" ")} ${left.join(" ")}Z`,
  );
  const tongue = ellipse(...pointOnMouth(0, 0.74 * depth), 0.68 * halfWidth * scale, (3 + 9 * jaw) * scale, angle);
  return {
    centre,
    draw(brush, color, weight) {
      brush.fill(INK.cavity, opening);
      brush.drawInside(opening, () => brush.fill(INK.tongue, tongue));
      brush.stroke(color, 0.85 * weight * lineWidth, opening);
    },
    drawShine() {},
  };
}
