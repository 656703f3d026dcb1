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

/** The face lies on a cylinder that turns about the middle of the box. */
const AXIS = FACE_BOX / 2;
const CYLINDER_RADIUS = 105;
const EDGE_ON = 0.02;

export function paintFace({ leftEye, rightEye, mouth }: FaceLines, pose: FacePose): void {
  const { expression, lookAround, lids, eyeScale } = pose;
  const [glanceX, glanceY] = expression.glance;
  const glancing = ([x, y]: Point): Point => [x + glanceX * lookAround, y + glanceY * lookAround];
  const [left, right] = expression.eyes;
  const eyes = [left.map(glancing), right.map(glancing)] as const;

  write(leftEye, { d: outline(eyes[0]), ...placeOnCylinder(centreOf(eyes[0]), pose, eyeScale, lids * eyeScale) });
  write(rightEye, { d: outline(eyes[1]), ...placeOnCylinder(centreOf(eyes[1]), pose, eyeScale, lids * eyeScale) });

  const [halfWidth, bend] = expression.mouth;
  const { x, y, angle } = mouthPlacement(eyes, expression.mouth);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const start = place(x - halfWidth * cos, y - halfWidth * sin);
  const control = place(x - bend * sin, y + bend * cos);
  const end = place(x + halfWidth * cos, y + halfWidth * sin);
  write(mouth, { d: `M${start}Q${control} ${end}`, ...placeOnCylinder([x, y], pose) });
}

function placeOnCylinder([x, y]: Point, { gazeX, gazeY, turn }: FacePose, scaleX = 1, scaleY = 1) {
  const angle = Math.asin(clamp((x - AXIS) / CYLINDER_RADIUS, -1, 1));
  const turned = angle + (turn * Math.PI) / 180;
  const facing = Math.cos(turned);
  const narrowing = Math.max(facing, EDGE_ON) / Math.max(Math.cos(angle), EDGE_ON);
  const to = place(AXIS + CYLINDER_RADIUS * Math.sin(turned) + gazeX * GAZE_TRAVEL[0], y + gazeY * GAZE_TRAVEL[1]);
  const scale = place(clamp(narrowing * scaleX, EDGE_ON, 2.4), clamp(scaleY, EDGE_ON, 2.4));
  return {
    transform: `translate(${to}) scale(${scale}) translate(${place(-x, -y)})`,
    opacity: facing > EDGE_ON ? "1" : "0",
  };
}

function outline(polygon: Polygon): string {
  return `M${polygon.map(([x, y]) => place(x, y)).join("L")}Z`;
}

function place(x: number, y: number): string {
  return `${x.toFixed(2)} ${y.toFixed(2)}`;
}

export function write(element: Element, attributes: Readonly<Record<string, string>>): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (element.getAttribute(name) !== value) element.setAttribute(name, value);
  }
}

export function clamp(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}
