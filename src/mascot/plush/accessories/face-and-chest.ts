import { clamp } from "@/mascot/clamp";
import { mascotGradient } from "@/mascot/colors";
import type { Point } from "@/mascot/face/eye";
import type { BodyGeometry, Ellipse } from "../body-geometry";
import { type Brush, circle, combinePaths, ellipse, rectangle, svgPath } from "../brush";
import type { Accessory, FacingWearer } from "./accessory";
import { chestLine } from "./places";
import { accessoryTones, type Tones } from "./tones";

interface Spectacles {
  readonly color: string;
  /** How far the lenses extend beyond the eyes. `gap` is the minimum distance between the lenses. */
  readonly margin: number;
  readonly gap: number;
  readonly templeWidth: number;
  /** The height of the bridge's curve, as a fraction of a lens. */
  readonly bridge: number;
  readonly drawLens: (brush: Brush, x: number, y: number, radius: number) => void;
  readonly glint: { readonly color: string; readonly width: number; readonly inset: number; readonly arc: Point };
}

export const glasses: Accessory = {
  drawInFront: (wearer) =>
    drawSpectacles(wearer, {
      color: "#2e2219",
      margin: 6,
      gap: 2.5,
      templeWidth: 2.6,
      bridge: 0.55,
      drawLens(brush, x, y, radius) {
        brush.fill("rgb(225 240 255 / 0.14)", circle(x, y, radius));
        const rim = brush.gradient([x - radius, y - radius], [x + radius, y + radius], "#5a3e2b", "#2e2219", "#4a3323");
        brush.stroke(rim, 3.8, circle(x, y, radius), { isRaised: true });
      },
      glint: { color: "rgb(255 255 255 / 0.55)", width: 1.6, inset: 3.2, arc: [3.6, 4.35] },
    }),
};

export const shades: Accessory = {
  drawInFront: (wearer) =>
    drawSpectacles(wearer, {
      color: "#141418",
      margin: 7,
      gap: 1.5,
      templeWidth: 3,
      bridge: 0.5,
      drawLens(brush, x, y, radius) {
        const glass = brush.radial([x - 0.35 * radius, y - 0.35 * radius, 1], [x, y, radius], "#3a3a44", "#0c0c10");
        brush.solid(glass, circle(x, y, radius));
        brush.stroke("#141418", 3.2, circle(x, y, radius));
      },
      glint: { color: "rgb(255 255 255 / 0.6)", width: 2, inset: 4, arc: [3.7, 4.5] },
    }),
};

function drawSpectacles({ brush, body, face }: FacingWearer, style: Spectacles): void {
  const [left, right] = face.eyes;
  const apart = Math.hypot(right.x - left.x, right.y - left.y);
  const radiusOf = ({ rx, ry }: Ellipse) => Math.min(Math.max(rx, ry) + style.margin, apart / 2 - style.gap);
  const [leftRadius, rightRadius] = [radiusOf(left), radiusOf(right)];

  const leftEnd = Math.max(body.leftEdge(left.y) + 2, left.x - leftRadius - 10);
  const rightEnd = Math.min(body.rightEdge(right.y) - 2, right.x + rightRadius + 10);
  const temples = combinePaths(
    svgPath`M${left.x - leftRadius} ${left.y - 2}L${leftEnd} ${left.y - 4}`,
    svgPath`M${right.x + rightRadius} ${right.y - 2}L${rightEnd} ${right.y - 4}`,
  );
  brush.stroke(style.color, style.templeWidth, temples, { isRaised: true });
  style.drawLens(brush, left.x, left.y, leftRadius);
  style.drawLens(brush, right.x, right.y, rightRadius);
  const top = Math.min(left.y, right.y) - style.bridge * leftRadius;
  const bridge = svgPath`M${left.x + 0.94 * leftRadius} ${left.y - 0.3 * leftRadius}Q${(left.x + right.x) / 2} ${top} ${right.x - 0.94 * rightRadius} ${right.y - 0.3 * rightRadius}`;
  brush.stroke(style.color, 3.4, bridge, { isRaised: true });
  const { color, width, inset, arc } = style.glint;
  brush.stroke(color, width, circle(left.x, left.y, Math.max(leftRadius - inset, 1), ...arc));
  brush.stroke(color, width, circle(right.x, right.y, Math.max(rightRadius - inset, 1), ...arc));
}

export const scarf: Accessory = {
  drawInFront(wearer) {
    const { brush, body, face, color } = wearer;
    const { box } = body;
    const tones = accessoryTones(color, "scarf");
    const y = Math.min(face.mouth.y + 15, box.y1 - 26);
    const [left, right, x] = [body.leftEdge(y) - 4, body.rightEdge(y) + 4, box.centreX];
    const width = right - left;
    const sagAt = (column: number) => y - 8 + 8 * (1 - ((column - x) / (width / 2)) ** 2);

    const band = svgPath`M${left} ${y - 8}Q${x} ${y + 8} ${right} ${y - 8}V${y + 13}Q${x} ${y + 31} ${left} ${y + 13}Z`;
    brush.solid(brush.gradientY(y - 8, y + 29, tones.light, [0.6, tones.middle], tones.dark), band);
    brush.drawInside(band, () => {
      const stitches: Path2D[] = [];
      for (let column = left; column < right + 6; column += 6.5) {
        for (const row of [3, 8.5, 14, 19.5]) stitches.push(stitchPath(column, sagAt(column) + row));
      }
      brush.stroke(tones.line, 1.3, combinePaths(...stitches));
      const [shade, clear] = ["rgb(90 10 25 / 0.35)", "rgb(90 10 25 / 0)"];
      brush.fill(brush.gradientX(left, right, shade, [0.16, clear], [0.84, clear], shade), band);
    });

    const knotX = x + 0.2 * width;
    const knotY = sagAt(knotX) + 10.5;
    drawScarfEnd(wearer, tones, knotX + 4, knotY + 4);
    const knot = brush.radial([knotX - 3, knotY - 3, 1], [knotX, knotY, 11], tones.light, tones.dark);
    brush.solid(knot, ellipse(knotX, knotY, 9.5, 8.5, 0.3));
    brush.stroke(tones.line, 1.2, svgPath`M${knotX - 5} ${knotY - 4}Q${knotX} ${knotY} ${knotX + 4} ${knotY + 5}`);
  },
};

function drawScarfEnd({ brush, phase, lag }: FacingWearer, tones: Tones, x: number, y: number): void {
  const turn = ((-8 + 2.4 * lag + 3 * Math.sin(2 * phase)) * Math.PI) / 180;
  brush.drawAt({ x, y, turn }, () => {
    const fringe = [-5, -1.8, 1.4, 4.6, 7.8].map((thread) => {
      const start = 41 - 0.12 * (thread + 5);
      return svgPath`M${thread} ${start}L${thread + 1.4 * Math.sin(3 * phase + thread)} ${start + 8}`;
    });
    brush.stroke(tones.middle, 2.6, combinePaths(...fringe));
    const end = svgPath`M-8 0H8L10 40L-7 42Z`;
    brush.solid(brush.gradientX(-9, 10, tones.dark, tones.light, tones.dark), end);
    brush.drawInside(end, () => {
      const rows = [5, 10.5, 16, 21.5, 27, 32.5, 38];
      brush.stroke(
        tones.line,
        1.3,
        combinePaths(...rows.flatMap((row) => [-6, 0.5, 7].map((column) => stitchPath(column, row)))),
      );
    });
  });
}

/** Returns the path of a knitted stitch, which looks like a small V. */
function stitchPath(x: number, y: number): Path2D {
  return svgPath`M${x - 3} ${y - 1.6}L${x} ${y + 1.4}L${x + 3} ${y - 1.6}`;
}

export const bowtie: Accessory = {
  drawInFront(wearer) {
    const { brush, body, color } = wearer;
    const { light, middle, dark, darkest, line } = accessoryTones(color, "bowtie");
    brush.drawAt({ x: body.box.centreX, y: chestLine(wearer) + 2 }, () => {
      for (const side of [-1, 1]) {
        const wing = svgPath`M${4 * side} -4C${13.8 * side} -17.25 ${27.6 * side} -17.25 ${28.75 * side} -2C${29.9 * side} 13.8 ${14.95 * side} 16.1 ${4 * side} 4Z`;
        brush.solid(brush.gradientX(29.9 * side, 0, darkest, [0.55, light], dark), wing);
        const folds = [-1, 1].map(
          (half) => svgPath`M${6 * side} ${half}Q${14 * side} ${6 * half} ${21 * side} ${9 * half}`,
        );
        brush.stroke(line, 1.3, combinePaths(...folds));
      }
      brush.fill(brush.gradientY(-8, 8, middle, darkest), rectangle(-6, -8, 12, 16, 5));
      brush.fill("rgb(255 255 255 / 0.28)", rectangle(-4, -6, 4, 5, 2));
    });
  },
};

export const necktie: Accessory = {
  drawInFront(wearer) {
    const { brush, body, color } = wearer;
    const { light, middle, dark } = accessoryTones(color, "necktie");
    const y = chestLine(wearer) - 4;
    const length = clamp((body.box.y1 - y - 14) / 1.3, 24, 40);
    brush.drawAt({ x: body.box.centreX, y, scale: 1.3 }, () => {
      const blade = svgPath`M-3.5 8H3.5L8 ${length - 6}L0 ${length}L-8 ${length - 6}Z`;
      brush.solid(middle, blade);
      brush.drawInside(blade, () => {
        for (let stripe = -20; stripe < 60; stripe += 7) {
          brush.stroke("rgb(255 255 255 / 0.28)", 2.4, svgPath`M-12 ${stripe}L12 ${stripe + 8}`);
        }
        const [shade, shine] = ["rgb(0 0 0 / 0.2)", "rgb(255 255 255 / 0.12)"];
        brush.fill(brush.gradientX(-8, 8, shade, shine, shade), blade);
      });
      brush.solid(brush.gradientX(-7, 7, dark, light, dark), svgPath`M-6 0H6L3.5 9H-3.5Z`);
    });
  },
};

/** A badge on a cord. */
export const lanyard: Accessory = {
  drawInFront(wearer) {
    const { brush, body, color } = wearer;
    const { middle } = accessoryTones(color, "lanyard");
    const { centreX, y1 } = body.box;
    const shoulder = shoulderLine(body);
    const cardY = Math.min(chestLine(wearer) + 12, y1 - 44);
    const [left, right, clip] = [body.leftEdge(shoulder), body.rightEdge(shoulder), cardY - 4];
    const cord = svgPath`M${left} ${shoulder}Q${(left + centreX) / 2} ${clip} ${centreX} ${clip}Q${(right + centreX) / 2} ${clip} ${right} ${shoulder}`;
    brush.drawInside(body.path, () => brush.stroke(middle, 5, cord, { isRaised: true }));
    brush.drawAt({ x: centreX, y: cardY, scale: 1.35 }, () => {
      brush.fill("#b9bcc4", rectangle(-2.5, -5, 5, 6, 1.5));
      brush.solid("#fbfbf8", rectangle(-12, 0, 24, 29, 3.5));
      brush.fill(middle, rectangle(-12, 0, 24, 7, [3.5, 3.5, 0, 0]));
      brush.fill(mascotGradient(color)[1], circle(0, 14, 4.5));
      brush.fill("#c9ccd2", combinePaths(rectangle(-8, 21, 16, 2.4, 1.2), rectangle(-6, 25, 12, 2, 1)));
    });
  },
};

/** A breast pocket with a pen in it. */
export const pocket: Accessory = {
  drawBehindFace(wearer) {
    const { brush, state, phase } = wearer;
    const { x, y, half } = pocketPlace(wearer);
    const jiggle = state === "working" || state === "writing" ? 4 * Math.sin(14 * phase) : 0;
    brush.drawAt({ x: x + 0.62 * half, y: y + 8, turn: ((10 + jiggle) * Math.PI) / 180 }, () => {
      const barrel = brush.gradientX(-4.5, 4.5, "#24242b", [0.45, "#4d4d58"], "#1b1b20");
      brush.solid(barrel, rectangle(-4.5, -34, 9, 44, 4));
      const end = brush.gradientX(-4.5, 4.5, "#d99a1e", [0.45, "#f6c54f"], "#c98a14");
      brush.fill(end, rectangle(-4.5, -34, 9, 12, 4));
      brush.fill("#b9bcc4", rectangle(2.2, -31, 2.2, 17, 1.1));
    });
  },
  drawInFront(wearer) {
    const { brush, color } = wearer;
    const { light, dark, line } = accessoryTones(color, "pocket");
    const { x, y, half } = pocketPlace(wearer);
    brush.drawAt({ x, y }, () => {
      const cloth = svgPath`M${-half} 0H${half}L${half - 1} 27Q${half - 2} 36 ${half - 11} 37H${11 - half}Q${2 - half} 36 ${1 - half} 27Z`;
      brush.solid(brush.gradientY(0, 36, light, dark), cloth);
      brush.drawInside(cloth, () => {
        brush.fill(line, rectangle(-half, 0, 2 * half, 6));
        brush.fill("rgb(255 255 255 / 0.18)", rectangle(-half, 6, 2 * half, 1.4));
        const flecks = Array.from({ length: 40 }, (_, index) => {
          const [across, down] = [((53 * index) % 100) / 100, ((29 * index) % 100) / 100];
          return rectangle(-half + across * 2 * half, 36 * down, 1.4, 1.4);
        });
        brush.fill("rgb(255 255 255 / 0.07)", combinePaths(...flecks));
      });
      const seam = svgPath`M${4 - half} 9L${4.5 - half} 28Q${5 - half} 33 ${11 - half} 33H${half - 11}Q${half - 5} 33 ${half - 4.5} 28L${half - 4} 9`;
      brush.stroke("rgb(255 248 230 / 0.9)", 1.4, seam, { dash: [3.2, 2.6], cap: "butt" });
    });
  },
};

function pocketPlace({ body }: Pick<FacingWearer, "body">): {
  readonly x: number;
  readonly y: number;
  readonly half: number;
} {
  const { anchor, box } = body;
  const y = Math.min(anchor.y + 46, box.y1 - 48);
  const width = body.rightEdge(y + 20) - body.leftEdge(y + 20);
  return { x: box.centreX, y, half: clamp(0.22 * width, 15, 30) };
}

const SCALLOPS = 6;
const CAPE_FLARE = 24;

/** A cape that hangs from the shoulders behind the body, tied in front by a ribbon with a clasp. */
export const cape: Accessory = {
  drawBehindBody({ brush, body, color, phase, lag }) {
    const { middle, darkest } = accessoryTones(color, "cape");
    const { x0, x1, y1, centreX, centreY } = body.box;
    const y = shoulderLine(body);
    const [left, right, hem] = [body.leftEdge(y) + 6, body.rightEdge(y) - 6, y1 + 4];
    const swing = 4 * Math.sin(1.6 * phase) + clamp(1.5 * lag, -8, 8);
    const [hemLeft, hemRight] = [x0 - CAPE_FLARE + swing, x1 + CAPE_FLARE + swing];
    const scallops = Array.from({ length: SCALLOPS }, (_, index) => {
      const hemAt = (step: number) => hemRight + ((hemLeft - hemRight) * step) / SCALLOPS;
      return `Q${hemAt(index + 0.5)} ${hem + (index % 2 === 0 ? 7 : -2)} ${hemAt(index + 1)} ${hem}`;
    });
    const cloth = new Path2D(
      `M${left} ${y}Q${centreX} ${y - 6} ${right} ${y}Q${x1 + 14} ${centreY + 10} ${hemRight} ${hem}` +
        `${scallops.join("")}Q${x0 - 14} ${centreY + 10} ${left} ${y}Z`,
    );
    brush.solid(brush.gradientY(y, hem, middle, darkest), cloth);
    const [shade, shine, clear] = ["rgb(0 0 0 / 0.22)", "rgb(255 255 255 / 0.1)", "rgb(0 0 0 / 0)"];
    brush.fill(brush.gradientX(x0 - 20, x1 + 20, shade, shine, clear, shine, shade), cloth);
  },
  drawInFront(wearer) {
    const { brush, body, color } = wearer;
    const { middle, dark } = accessoryTones(color, "cape");
    const { centreX } = body.box;
    const shoulder = shoulderLine(body);
    const clasp = Math.max(chestLine(wearer) - 6, shoulder + 8);
    const ribbon = svgPath`M${body.leftEdge(shoulder)} ${shoulder}Q${centreX} ${2 * clasp - shoulder} ${body.rightEdge(shoulder)} ${shoulder}`;
    brush.drawInside(body.path, () => {
      brush.stroke(dark, 9, ribbon, { isRaised: true });
      brush.stroke(middle, 6, ribbon);
    });
    brush.drawAt({ x: centreX, y: clasp, scale: 1.5 }, () => {
      brush.solid("#e8b64a", circle(0, 0, 4.5));
      brush.fill("rgb(255 255 255 / 0.6)", circle(-1.4, -1.4, 1.4));
    });
  },
};

function shoulderLine({ anchor, box }: BodyGeometry): number {
  return Math.min(anchor.y + 30, box.y1 - 36);
}
