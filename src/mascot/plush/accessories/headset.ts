import type { Point } from "@/mascot/face/eye";
import type { BodyGeometry } from "../body-geometry";
import { type Brush, circle, ellipse, rectangle, svgPath } from "../brush";
import type { Accessory, FacingWearer } from "./accessory";
import { eyeLine, pointBetween } from "./places";

const BAND_GAP = 2.5;
/** The maximum length of the band's line segments. Longer ones would cut corners when the line is smoothed. */
const MAX_PIECE = 14;

/** A headband that follows the head, with a microphone that swings up to the mouth. */
export const headset: Accessory = {
  raisedIn: ["listening", "working", "happy", "excited"],
  drawInFront(wearer) {
    const { brush, body, raised } = wearer;
    const y = Math.round(eyeLine(wearer));
    const band = smoothCurve(headbandLine(body, y));
    brush.stroke("#bfa982", 12, band, { isRaised: true });
    brush.stroke("#e6d7bb", 8, band);
    brush.drawAt({ x: 0, y: -2.2 }, () => brush.stroke("rgb(255 252 244 / 0.75)", 2.2, band));
    brush.drawAt({ x: 0, y: 2 }, () =>
      brush.stroke("rgb(120 95 60 / 0.35)", 1, band, { dash: [2.4, 2.6], cap: "butt" }),
    );
    drawCup(brush, body.leftEdge(y), y, -1);
    drawCup(brush, body.rightEdge(y), y, 1);
    if (raised > 0.02) drawMicrophone(wearer, [body.leftEdge(y) + 2, y + 12]);
  },
};

/** Returns the convex line over the head, from ear to ear, slightly outside the body. */
function headbandLine({ box, leftEdge, rightEdge }: BodyGeometry, earY: number): readonly Point[] {
  const points: Point[] = [];
  for (let y = earY - 15; y >= box.y0 + 3; y -= 3) points.push([leftEdge(y) - BAND_GAP, y]);
  points.push([(leftEdge(box.y0 + 3) + rightEdge(box.y0 + 3)) / 2, box.y0 - 3.5]);
  for (let y = box.y0 + 4; y <= earY - 15; y += 3) points.push([rightEdge(y) + BAND_GAP, y]);

  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last) return [];
  const above = upperHull(points).filter(([x]) => x > first[0] + 1 && x < last[0] - 1);
  return [first, ...above, last].flatMap((point, index, line) => {
    const next = line[index + 1];
    const isLong = next && Math.hypot(next[0] - point[0], next[1] - point[1]) > MAX_PIECE;
    return isLong ? [point, pointBetween(point, next, 0.5)] : [point];
  });
}

function upperHull(points: readonly Point[]): readonly Point[] {
  const hull: Point[] = [];
  for (const point of points.toSorted((a, b) => a[0] - b[0] || a[1] - b[1])) {
    while (hull.length > 1 && isBelow(hull.at(-1), hull.at(-2), point)) hull.pop();
    hull.push(point);
  }
  return hull;
}

/** Whether a point lies on or below the line between two others. */
function isBelow(point: Point = [0, 0], from: Point = [0, 0], to: Point): boolean {
  return (point[0] - from[0]) * (to[1] - from[1]) - (point[1] - from[1]) * (to[0] - from[0]) <= 0;
}

function smoothCurve(points: readonly Point[]): Path2D {
  const curve = new Path2D();
  const [first, last] = [points[0], points.at(-1)];
  if (!first || !last) return curve;
  curve.moveTo(...first);
  for (const [index, point] of points.slice(1, -1).entries()) {
    curve.quadraticCurveTo(...point, ...pointBetween(point, points[index + 2] ?? last, 0.5));
  }
  curve.lineTo(...last);
  return curve;
}

function drawCup(brush: Brush, x: number, y: number, side: -1 | 1): void {
  const yoke = brush.gradientX(x - 4, x + 4, "#a99472", "#cdbb98", "#a99472");
  brush.fill(yoke, rectangle(x - 3.5, y - 21, 7, 14, 3));
  const shell = brush.radial([x + side - 5, y - 9, 1], [x + 2 * side, y, 24], "#fdf9f1", [0.6, "#ecdfc7"], "#cdb994");
  brush.solid(shell, ellipse(x + 2 * side, y, 13.5, 21));
  const pad = brush.radial([x - 3 * side, y - 4, 1], [x - 3 * side, y, 15], "#f3e9d6", "#d7c6a5");
  brush.fill(pad, ellipse(x - 3.5 * side, y, 7.5, 15));
  const stitches = ellipse(x + 2 * side, y, 10.5, 17.5);
  brush.stroke("rgb(120 95 60 / 0.38)", 1, stitches, { dash: [2.2, 2.4], cap: "butt" });
  brush.fill("rgb(255 255 255 / 0.55)", ellipse(x + 2 * side - 4, y - 11, 3.2, 5, -0.3));
}

function drawMicrophone({ brush, face, raised }: FacingWearer, [x, y]: Point): void {
  const target: Point = [face.mouth.x - 12, face.mouth.y + 2];
  const end = pointBetween([x - 6, y + 14], target, raised);
  const bend = pointBetween([x - 4, y + 16], [x + 4, target[1] + 8], raised);
  brush.stroke("#33333a", 3.6, svgPath`M${x} ${y}Q${bend} ${end}`, { isRaised: true });
  const foam = brush.radial([end[0] - 2, end[1] - 2, 0], [...end, 8], "#55555e", "#1f1f24");
  brush.solid(foam, ellipse(...end, 6.5, 5.5));
  brush.fill("rgb(255 255 255 / 0.35)", circle(end[0] - 2, end[1] - 2, 1.6));
}
