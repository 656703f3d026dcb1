import type { Point } from "../geometry";
import { arcToCubics, pointBetween, quadToCubic } from "./curves";
import type { PathCommand } from "./path-commands";

const LETTER = /[\s,]*([a-z])/iy;
const NUMBER = /[\s,]*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)/iy;
/** Matches an arc flag, which may be written without separators. */
const FLAG = /[\s,]*([01])/y;

/** Parses SVG path data up to its first error. */
export function parsePathData(data: unknown): PathCommand[] {
  const text = typeof data === "string" ? data : "";
  const commands: PathCommand[] = [];
  let position = 0;
  let isBroken = false;
  let previousKind = "";
  let current: Point = { x: 0, y: 0 };
  let subpathStart = current;
  let lastQuadControl: Point | null = null;

  function readToken(token: RegExp): string | undefined {
    token.lastIndex = position;
    const match = token.exec(text);
    if (match) position = token.lastIndex;
    return match?.[1];
  }

  function readNumber(token = NUMBER): number {
    const value = Number(readToken(token));
    isBroken ||= !Number.isFinite(value);
    return value;
  }

  function readCommand(kind: string, origin: Point): PathCommand[] {
    const readPoint = () => ({ x: origin.x + readNumber(), y: origin.y + readNumber() });
    const reflect = (control: Point | null) => (control ? pointBetween(control, current, 2) : current);
    const previous = commands.at(-1);
    const followsCubic = /[CS]/.test(previousKind) && previous?.c === "C";
    switch (kind) {
      case "M":
      case "L":
        return [{ c: kind, p: readPoint() }];
      case "H":
        return [{ c: "L", p: { x: origin.x + readNumber(), y: current.y } }];
      case "V":
        return [{ c: "L", p: { x: current.x, y: origin.y + readNumber() } }];
      case "C":
        return [{ c: "C", c1: readPoint(), c2: readPoint(), p: readPoint() }];
      case "S":
        return [{ c: "C", c1: reflect(followsCubic ? previous.c2 : null), c2: readPoint(), p: readPoint() }];
      case "Q":
      case "T":
        lastQuadControl = kind === "Q" ? readPoint() : reflect(/[QT]/.test(previousKind) ? lastQuadControl : null);
        return [quadToCubic(current, lastQuadControl, readPoint())];
      case "A": {
        const radii = { x: readNumber(), y: readNumber() };
        const arc = { radii, rotation: readNumber(), largeArc: readNumber(FLAG) === 1, sweep: readNumber(FLAG) === 1 };
        const end = readPoint();
        return isBroken ? [] : arcToCubics(current, end, arc);
      }
      default:
        isBroken = kind !== "Z";
        return [{ c: "Z" }];
    }
  }

  for (let letter = readToken(LETTER); letter; letter = readToken(LETTER) ?? repeatedLetter(letter)) {
    const kind = letter.toUpperCase();
    const parsed = readCommand(kind, letter === kind ? { x: 0, y: 0 } : current);
    if (isBroken) break;
    commands.push(...parsed);
    const last = parsed.at(-1);
    if (last) current = last.c === "Z" ? subpathStart : last.p;
    if (kind === "M") subpathStart = current;
    previousKind = kind;
  }
  return commands;
}

/** Returns the command for additional numbers that follow a command without a letter of their own. */
function repeatedLetter(letter: string): string | undefined {
  if (letter === "M") return "L";
  if (letter === "m") return "l";
  return letter.toUpperCase() === "Z" ? undefined : letter;
}
