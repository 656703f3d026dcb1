import { roundTo } from "@shared/design/values";
import type { Point } from "../geometry";

/** A path command with absolute coordinates. The parser converts all other SVG commands to these. */
export type PathCommand =
  | { readonly c: "M" | "L"; readonly p: Point }
  | { readonly c: "C"; readonly c1: Point; readonly c2: Point; readonly p: Point }
  | { readonly c: "Z" };

export function mapPathPoints(commands: readonly PathCommand[], map: (point: Point) => Point): PathCommand[] {
  return commands.map((command) => {
    if (command.c === "Z") return command;
    if (command.c === "C") return { c: "C", c1: map(command.c1), c2: map(command.c2), p: map(command.p) };
    return { c: command.c, p: map(command.p) };
  });
}

export function pathString(commands: readonly PathCommand[], decimals = 2): string {
  const pointText = ({ x, y }: Point) => `${roundTo(x, decimals)} ${roundTo(y, decimals)}`;
  return commands.map((command) => command.c + pointsOf(command).map(pointText).join(" ")).join(" ");
}

function pointsOf(command: PathCommand): Point[] {
  if (command.c === "Z") return [];
  return command.c === "C" ? [command.c1, command.c2, command.p] : [command.p];
}
