/*
 * Represents paths as anchors with handles, for the pen and the point editor. Operations return their input if an index
 * is out of range.
 */
import { type Point, vectorBetween } from "../geometry";
import { pointBetween } from "./curves";
import { type Cubic, cubicPoint, splitCubic } from "./path-bounds";
import type { PathCommand } from "./path-commands";

export type HandleSide = "in" | "out";

export interface Anchor extends Point {
  readonly in?: Point;
  readonly out?: Point;
}

export interface Contour {
  readonly closed: boolean;
  readonly anchors: readonly Anchor[];
}

export interface AnchorRef {
  readonly contour: number;
  readonly anchor: number;
}

/** A point on the segment that starts at the anchor. */
export interface OutlinePoint extends AnchorRef {
  readonly t: number;
  readonly distance: number;
}

type Segment = readonly [from: Anchor, to: Anchor];

function samePoint(a: Point, b: Point): boolean {
  return Math.abs(a.x - b.x) < 1e-6 && Math.abs(a.y - b.y) < 1e-6;
}

export function distanceBetween(a: Point, b: Point): number {
  return Math.hypot(b.x - a.x, b.y - a.y);
}

function mapAnchor(anchor: Anchor, map: (point: Point) => Point): Anchor {
  const { x, y } = map(anchor);
  return { x, y, in: anchor.in && map(anchor.in), out: anchor.out && map(anchor.out) };
}

export function mapContour<Mapped extends Contour>(contour: Mapped, map: (point: Point) => Point): Mapped {
  return { ...contour, anchors: contour.anchors.map((anchor) => mapAnchor(anchor, map)) };
}

export function pathToAnchors(commands: readonly PathCommand[]): Contour[] {
  const contours: Contour[] = [];
  let anchors: Anchor[] = [];
  let start: Point = { x: 0, y: 0 };
  const endContour = (closed: boolean) => {
    if (anchors.length > 0) contours.push({ closed, anchors: closed ? withoutRepeatedStart(anchors) : anchors });
    anchors = [];
  };
  for (const command of commands) {
    if (command.c === "Z") {
      endContour(true);
    } else if (command.c === "M") {
      endContour(false);
      start = command.p;
      anchors.push(start);
    } else {
      const previous: Anchor = anchors.pop() ?? start;
      const handleUnlessAtAnchor = (control: Point, anchor: Point) =>
        samePoint(control, anchor) ? undefined : control;
      if (command.c !== "C") anchors.push(previous, command.p);
      else
        anchors.push(
          { ...previous, out: handleUnlessAtAnchor(command.c1, previous) },
          { ...command.p, in: handleUnlessAtAnchor(command.c2, command.p) },
        );
    }
  }
  endContour(false);
  return contours;
}

function withoutRepeatedStart(anchors: readonly Anchor[]): readonly Anchor[] {
  const [first, ...rest] = anchors;
  const last = rest.pop();
  return first && last && samePoint(first, last) ? [{ ...first, in: last.in }, ...rest] : anchors;
}

export function anchorsToPath(contours: readonly Contour[]): PathCommand[] {
  return contours.flatMap((contour): PathCommand[] => {
    const [first] = contour.anchors;
    if (!first) return [];
    const commands: PathCommand[] = [{ c: "M", p: first }, ...segmentsOf(contour).map(segmentCommand)];
    if (!contour.closed || contour.anchors.length < 2) return commands;
    return [...(commands.at(-1)?.c === "L" ? commands.slice(0, -1) : commands), { c: "Z" }];
  });
}

function segmentsOf({ anchors, closed }: Contour): Segment[] {
  return anchors.flatMap((anchor, index): Segment[] => {
    const next = anchors[index + 1] ?? (closed && index > 0 ? anchors[0] : undefined);
    return next ? [[anchor, next]] : [];
  });
}

/** Returns the segment's cubic curve; null for a straight segment. */
function cubicOf([from, to]: Segment): Cubic | null {
  return from.out || to.in ? [from, from.out ?? from, to.in ?? to, to] : null;
}

function segmentCommand(segment: Segment): PathCommand {
  const cubic = cubicOf(segment);
  return cubic ? { c: "C", c1: cubic[1], c2: cubic[2], p: cubic[3] } : { c: "L", p: segment[1] };
}

function updateAnchor(contour: Contour, index: number, update: (anchor: Anchor) => Anchor): Contour {
  const anchor = contour.anchors[index];
  return anchor ? { ...contour, anchors: contour.anchors.with(index, update(anchor)) } : contour;
}

export function moveAnchor(contour: Contour, index: number, by: Point): Contour {
  return updateAnchor(contour, index, (anchor) => mapAnchor(anchor, ({ x, y }) => ({ x: x + by.x, y: y + by.y })));
}

/**
 * Moves one handle of an anchor. With `isSmooth`, the opposite handle keeps its length and turns to point in the
 * opposite direction.
 */
export function setAnchorHandle(
  contour: Contour,
  index: number,
  side: HandleSide,
  to: Point,
  isSmooth: boolean,
): Contour {
  return updateAnchor(contour, index, (anchor) => {
    const otherSide = side === "in" ? "out" : "in";
    const other = anchor[otherSide];
    const length = distanceBetween(anchor, to);
    if (!isSmooth || !other || length < 1e-9) return { ...anchor, [side]: to };
    return { ...anchor, [side]: to, [otherSide]: pointBetween(anchor, to, -distanceBetween(anchor, other) / length) };
  });
}

/** Removes the handles of an anchor; if it has none, adds handles that are aligned with its neighbours. */
export function toggleSmooth(contour: Contour, index: number): Contour {
  const { anchors } = contour;
  return updateAnchor(contour, index, (anchor) => {
    const { x, y } = anchor;
    if (anchor.in || anchor.out) return { x, y };
    const span = vectorBetween(anchors.at(index - 1) ?? anchor, anchors[(index + 1) % anchors.length] ?? anchor);
    return { x, y, in: { x: x - span.x / 6, y: y - span.y / 6 }, out: { x: x + span.x / 6, y: y + span.y / 6 } };
  });
}

/** Removes an anchor; null if too few anchors are left. */
export function removeAnchor(contour: Contour, index: number): Contour | null {
  if (!contour.anchors[index]) return contour;
  const anchors = contour.anchors.toSpliced(index, 1);
  return anchors.length < 2 ? null : { closed: contour.closed && anchors.length > 2, anchors };
}

/** Adds an anchor after the one at `index`, without changing the outline. */
export function insertAnchor(contour: Contour, index: number, t: number): Contour {
  const segment = segmentsOf(contour)[index];
  if (!segment) return contour;
  const [from, to] = segment;
  const cubic = cubicOf(segment);
  if (!cubic) return { ...contour, anchors: contour.anchors.toSpliced(index + 1, 0, pointBetween(from, to, t)) };
  const [before, after] = splitCubic(cubic, t);
  const anchors = contour.anchors
    .with(index, { ...from, out: from.out && before[1] })
    .with((index + 1) % contour.anchors.length, { ...to, in: to.in && after[2] })
    .toSpliced(index + 1, 0, { ...before[3], in: before[2], out: after[1] });
  return { ...contour, anchors };
}

const SAMPLES = 32;
const REFINEMENTS = 12;

export function nearestOutlinePoint(contours: readonly Contour[], point: Point): OutlinePoint | null {
  let nearest: OutlinePoint | null = null;
  for (const [contour, each] of contours.entries()) {
    for (const [anchor, segment] of segmentsOf(each).entries()) {
      const found = nearestOnSegment(segment, point);
      if (!nearest || found.distance < nearest.distance) nearest = { contour, anchor, ...found };
    }
  }
  return nearest;
}

function nearestOnSegment(segment: Segment, point: Point): { t: number; distance: number } {
  const cubic = cubicOf(segment);
  let best = { t: 0, distance: Number.POSITIVE_INFINITY };
  function updateNearest(t: number): void {
    const distance = distanceBetween(point, cubic ? cubicPoint(cubic, t) : pointBetween(...segment, t));
    if (t >= 0 && t <= 1 && distance < best.distance) best = { t, distance };
  }
  for (let sample = 0; sample <= SAMPLES; sample++) updateNearest(sample / SAMPLES);
  for (let round = 1; round <= REFINEMENTS; round++) {
    const { t } = best;
    for (const direction of [-1, 1]) updateNearest(t + direction / SAMPLES / 2 ** round);
  }
  return best;
}
