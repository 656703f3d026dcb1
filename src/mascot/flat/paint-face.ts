import { clamp } from "../clamp";
import type { Expression } from "../face/expression";
import { centreOf, type Point, type Polygon } from "../face/eye";
import { FACE_BOX, GAZE_TRAVEL } from "../face/frames";
import { mouthPlacement } from "../face/mouths";

/** An expression and its placement on the body. */
export interface FacePose {
  readonly expression: Expression;
  /** Gaze direction, from -1 to 1 on each axis. */
  readonly gazeX: number;
  readonly gazeY: number;
  /** How much of the expression's own gaze offset is applied, from 0 to 1. */
  readonly lookAround: number;
  /** Rotation about the vertical axis, in degrees. */
  readonly turn: number;
  /** How open the eyes are, from near 0 (closed) to 1. */
  readonly lids: number;
  readonly eyeScale: number;
}

export interface FaceLines {
  readonly leftEye: Element;
  readonly rightEye: Element;
  readonly mouth: Element;
}

/** Face coordinates are written in tenths of a unit, because integers serialize several times faster than decimals. */
export const SUBUNITS = 10;

/** The face is projected onto a cylinder whose axis is the vertical centre line of the face box. */
const AXIS = FACE_BOX / 2;
const CYLINDER_RADIUS = 105;
const EDGE_ON = 0.02;

export function paintFace({ leftEye, rightEye, mouth }: FaceLines, pose: FacePose): void {
  const { expression, lids, eyeScale } = pose;
  const [left, right] = expression.eyes;
  setAttributes(leftEye, { d: outlinePath(left), ...placeOnCylinder(centreOf(left), pose, eyeScale, lids * eyeScale) });
  setAttributes(rightEye, {
    d: outlinePath(right),
    ...placeOnCylinder(centreOf(right), pose, eyeScale, lids * eyeScale),
  });

  const [halfWidth, bend] = expression.mouth;
  const { x, y, angle } = mouthPlacement(expression.eyes, expression.mouth);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const start = formatPoint(x - halfWidth * cos, y - halfWidth * sin);
  const control = formatPoint(x - bend * sin, y + bend * cos);
  const end = formatPoint(x + halfWidth * cos, y + halfWidth * sin);
  setAttributes(mouth, { d: `M${start}Q${control} ${end}`, ...placeOnCylinder([x, y], pose) });
}

/** Returns the SVG transform and opacity that project a feature with this centre onto the rotated cylinder. */
function placeOnCylinder([x, y]: Point, pose: FacePose, scaleX = 1, scaleY = 1) {
  const { expression, gazeX, gazeY, lookAround, turn } = pose;
  const angle = Math.asin(clamp((x + expression.glance[0] * lookAround - AXIS) / CYLINDER_RADIUS, -1, 1));
  const turned = angle + (turn * Math.PI) / 180;
  const facing = Math.cos(turned);
  const narrowing = Math.max(facing, EDGE_ON) / Math.max(Math.cos(angle), EDGE_ON);
  const to = formatPoint(
    AXIS + CYLINDER_RADIUS * Math.sin(turned) + gazeX * GAZE_TRAVEL[0],
    y + expression.glance[1] * lookAround + gazeY * GAZE_TRAVEL[1],
  );
  const scale = [narrowing * scaleX, scaleY].map((factor) => clamp(factor, EDGE_ON, 2.4).toFixed(2)).join(" ");
  return {
    transform: `translate(${to}) scale(${scale}) translate(${formatPoint(-x, -y)})`,
    opacity: facing > EDGE_ON ? "1" : "0",
  };
}

function outlinePath(polygon: Polygon): string {
  return `M${polygon.map(([x, y]) => formatPoint(x, y)).join("L")}Z`;
}

function formatPoint(x: number, y: number): string {
  return `${Math.round(x * SUBUNITS)} ${Math.round(y * SUBUNITS)}`;
}

export function setAttributes(element: Element, attributes: Readonly<Record<string, string>>): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (element.getAttribute(name) !== value) element.setAttribute(name, value);
  }
}
