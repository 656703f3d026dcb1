import type { Expression } from "../face/expression";
import { centreOf, type Point, type Polygon } from "../face/eye";
import { FACE_BOX, GAZE_TRAVEL } from "../face/frames";
import { mouthPlacement } from "../face/mouths";

/** How an expression sits on its body. */
export interface FacePose {
  readonly expression: Expression;
  /** From -1 to 1 on each axis. */
  readonly gazeX: number;
  readonly gazeY: number;
  /** How much of the expression's own glance is followed, from 0 to 1. */
  readonly lookAround: number;
  /** About the upright axis, in degrees. */
  readonly turn: number;
  /** 1 while the eyes are open. */
  readonly lids: number;
  readonly eyeScale: number;
}

export interface FaceLines {
  readonly leftEye: Element;
  readonly rightEye: Element;
  readonly mouth: Element;
}

/** Faces are drawn in tenths of a unit: whole numbers are written several times faster. */
export const FINENESS = 10;

/** The face lies on a cylinder that turns about the middle of the box. */
const AXIS = FACE_BOX / 2;
const CYLINDER_RADIUS = 105;
const EDGE_ON = 0.02;

export function paintFace({ leftEye, rightEye, mouth }: FaceLines, pose: FacePose): void {
  const { expression, lids, eyeScale } = pose;
  const [left, right] = expression.eyes;
  write(leftEye, { d: outline(left), ...placeOnCylinder(centreOf(left), pose, eyeScale, lids * eyeScale) });
  write(rightEye, { d: outline(right), ...placeOnCylinder(centreOf(right), pose, eyeScale, lids * eyeScale) });

  const [halfWidth, bend] = expression.mouth;
  const { x, y, angle } = mouthPlacement(expression.eyes, expression.mouth);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const start = place(x - halfWidth * cos, y - halfWidth * sin);
  const control = place(x - bend * sin, y + bend * cos);
  const end = place(x + halfWidth * cos, y + halfWidth * sin);
  write(mouth, { d: `M${start}Q${control} ${end}`, ...placeOnCylinder([x, y], pose) });
}

/** Moves what is drawn around a point to where the pose has it. */
function placeOnCylinder([x, y]: Point, pose: FacePose, scaleX = 1, scaleY = 1) {
  const { expression, gazeX, gazeY, lookAround, turn } = pose;
  const angle = Math.asin(clamp((x + expression.glance[0] * lookAround - AXIS) / CYLINDER_RADIUS, -1, 1));
  const turned = angle + (turn * Math.PI) / 180;
  const facing = Math.cos(turned);
  const narrowing = Math.max(facing, EDGE_ON) / Math.max(Math.cos(angle), EDGE_ON);
  const to = place(
    AXIS + CYLINDER_RADIUS * Math.sin(turned) + gazeX * GAZE_TRAVEL[0],
    y + expression.glance[1] * lookAround + gazeY * GAZE_TRAVEL[1],
  );
  const scale = [narrowing * scaleX, scaleY].map((factor) => clamp(factor, EDGE_ON, 2.4).toFixed(2)).join(" ");
  return {
    transform: `translate(${to}) scale(${scale}) translate(${place(-x, -y)})`,
    opacity: facing > EDGE_ON ? "1" : "0",
  };
}

function outline(polygon: Polygon): string {
  return `M${polygon.map(([x, y]) => place(x, y)).join("L")}Z`;
}

function place(x: number, y: number): string {
  return `${Math.round(x * FINENESS)} ${Math.round(y * FINENESS)}`;
}

export function write(element: Element, attributes: Readonly<Record<string, string>>): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (element.getAttribute(name) !== value) element.setAttribute(name, value);
  }
}

export function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
