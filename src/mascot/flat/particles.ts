import { MASCOT_COLORS, mixHex } from "../colors";
import { FACE_BOX } from "../face/frames";

/** Streamers that fly off the body. Times are in milliseconds, distances in face-box units. */
export interface Confetti {
  readonly count: number;
  readonly period: number;
  /** How long a streamer is visible in each period, in milliseconds. */
  readonly life: number;
  readonly origin: number;
  readonly spread: number;
}

/** Arcs that orbit behind the body. */
export interface Trails {
  readonly count: number;
  readonly period: number;
  readonly radius: number;
}

const CENTRE = FACE_BOX / 2;
const TRAIL_POINTS = 13;
/** Lightened body colours, so that particles are visible against every body. */
const COLORS = (["yellow", "pink", "cyan", "coral", "green", "purple"] as const).map((name) =>
  mixHex(MASCOT_COLORS[name], "#ffffff", 0.2),
);

export function drawConfetti(group: Element, confetti: Confetti, elapsed: number): void {
  const { period, life, origin, spread } = confetti;
  for (const [index, line] of adjustLineCount(group, confetti.count).entries()) {
    const [direction, reach, delay] = [pseudoRandom(index + 1), pseudoRandom(index + 41), pseudoRandom(index + 91)];
    const progress = ((elapsed + delay * period) % period) / life;
    if (progress > 1) {
      line.setAttribute("opacity", "0");
      continue;
    }
    const angle = direction * 2 * Math.PI;
    const radius = origin + spread * (0.45 + 0.55 * reach) * (1 - (1 - progress) ** 2);
    const x = CENTRE + radius * Math.cos(angle);
    const y = CENTRE + radius * Math.sin(angle) + 34 * progress ** 2;
    const length = 11 + 12 * reach;
    const heading = angle + (delay - 0.5) * 5 * progress;
    const [endX, endY] = [x + length * Math.cos(heading), y + length * Math.sin(heading)];
    const bend = (direction - 0.5) * length * 0.7;
    const middleX = (x + endX) / 2 - bend * Math.sin(heading);
    const middleY = (y + endY) / 2 + bend * Math.cos(heading);
    line.setAttribute("d", `M${formatNumbers(x, y)}Q${formatNumbers(middleX, middleY, endX, endY)}`);
    line.setAttribute("stroke-width", (4 + 2.4 * reach).toFixed(1));
    line.setAttribute("opacity", (progress < 0.12 ? progress / 0.12 : 1 - (progress - 0.12) / 0.88).toFixed(3));
  }
}

export function drawOrbitTrails(group: Element, trails: Trails, elapsed: number): void {
  for (const [index, line] of adjustLineCount(group, trails.count).entries()) {
    const [pace, width] = [pseudoRandom(index + 3), pseudoRandom(index + 29)];
    const direction = index % 2 === 0 ? 1 : -1;
    const period = trails.period * (0.8 + 0.5 * pace);
    const start = direction * (elapsed / period) * 2 * Math.PI + 2 * Math.PI * pace;
    const points = Array.from({ length: TRAIL_POINTS }, (_, point) => {
      const part = point / (TRAIL_POINTS - 1);
      const angle = start + (0.85 + 0.7 * width) * part;
      const radius = trails.radius * (0.78 + 0.4 * width) * (1 + 0.14 * Math.sin(Math.PI * part));
      return formatNumbers(CENTRE + radius * Math.cos(angle), CENTRE + 0.78 * radius * Math.sin(angle));
    });
    line.setAttribute("d", `M${points.join("L")}`);
    line.setAttribute("stroke-width", (5 + 3 * pace).toFixed(1));
    line.setAttribute("opacity", "0.85");
  }
}

/** Returns the group's paths after adding or removing some to reach `count`. Paths are reused between frames. */
function adjustLineCount(group: Element, count: number): readonly Element[] {
  while (group.childElementCount > count) group.lastElementChild?.remove();
  while (group.childElementCount < count) {
    const line = document.createElementNS("http://www.w3.org/2000/svg", "path");
    line.setAttribute("fill", "none");
    line.setAttribute("stroke", COLORS[group.childElementCount % COLORS.length] ?? "");
    line.setAttribute("stroke-linecap", "round");
    group.append(line);
  }
  return [...group.children];
}

function formatNumbers(...numbers: readonly number[]): string {
  return numbers.map((number) => number.toFixed(1)).join(" ");
}

/** A deterministic pseudo-random number from 0 to 1, used to vary the particles. */
function pseudoRandom(number: number): number {
  const scattered = Math.sin(number * 12.9898) * 43758.5453;
  return scattered - Math.floor(scattered);
}
