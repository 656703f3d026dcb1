import { clamp } from "@/mascot/clamp";
import { circle, ellipse, polygon, polyline, rectangle, star, svgPath } from "../brush";
import { furTexture } from "../fur-texture";
import type { Accessory, Wearer } from "./accessory";
import { hatPlace } from "./places";
import { accessoryTones } from "./tones";

const POMPOM = "#fff0d2";

export const beanie: Accessory = {
  drawInFront({ brush, body, color, lag }) {
    const { light, middle, dark, darkest, line } = accessoryTones(color, "beanie");
    const { centreX: x } = body.box;
    const brim = body.topAt(x) + 20;
    const width = clamp(body.rightEdge(brim + 4) - body.leftEdge(brim + 4) + 10, 58, 150);
    const height = Math.min(0.52 * width, 52);
    const [left, right] = [x - width / 2, x + width / 2];

    const dome = svgPath`M${left} ${brim}C${left} ${brim - 1.3 * height} ${right} ${brim - 1.3 * height} ${right} ${brim}Z`;
    brush.solid(brush.gradientX(left, right, dark, [0.35, light], [0.6, middle], darkest), dome);
    brush.drawInside(dome, () => {
      for (let rib = -6; rib <= 6; rib++) {
        const foot = x + 0.085 * rib * width;
        const bend = (shift: number) =>
          svgPath`M${foot + shift} ${brim}Q${0.85 * foot + 0.15 * x + shift} ${brim - 0.7 * height} ${x + 0.15 * (foot - x) + shift} ${brim - 1.05 * height}`;
        brush.stroke(line, 3.2, bend(0));
        brush.stroke("rgb(255 240 200 / 0.18)", 3.2, bend(2.4));
      }
      const shine = [x - 0.2 * width, brim - 0.8 * height] as const;
      const glow = brush.radial(
        [...shine, 2],
        [...shine, width / 2],
        "rgb(255 255 255 / 0.22)",
        "rgb(255 255 255 / 0)",
      );
      brush.fill(glow, dome);
    });

    const cuff = rectangle(left - 4, brim - 6, width + 8, 17, 8.5);
    brush.solid(brush.gradientY(brim - 6, brim + 11, middle, darkest), cuff);
    brush.drawInside(cuff, () => {
      for (let rib = left; rib <= right + 4; rib += 5) {
        brush.stroke(line, 2.4, svgPath`M${rib} ${brim - 6}V${brim + 11}`);
        brush.stroke("rgb(255 240 200 / 0.16)", 2.4, svgPath`M${rib + 2} ${brim - 6}V${brim + 11}`);
      }
    });
    const [swingX, swingY] = [clamp(1.8 * lag, -12, 12), clamp(1.2 * lag, -8, 10)];
    const pompom = furTexture("pompom", POMPOM);
    brush.context.drawImage(pompom, x + swingX - 17, brim - 1.02 * height - 21.25 + swingY, 34, 34);
  },
};

export const crown: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 6, scale: 1.35 }, (headWidth) => {
      const { brush, color } = wearer;
      const width = clamp(0.72 * headWidth, 40, 78);
      const half = width / 2;
      const tips = [
        [-half, -14],
        [0, -20],
        [half, -14],
      ] as const;
      const spikes = polygon([[-half, 0], tips[0], [-half / 2, -6], tips[1], [half / 2, -6], tips[2], [half, 0]]);
      brush.solid(brush.gradientX(-half, half, "#c8952c", [0.35, "#f8df85"], [0.6, "#e9bf4f"], "#b5821f"), spikes);
      brush.stroke("#d7a83c", 3, spikes);
      brush.fill(brush.gradientY(-4, 8, "#f3d06b", "#b27e1c"), rectangle(-half - 2, -4, width + 4, 11, 4));
      for (const [x, y] of tips) {
        brush.fill(brush.radial([x - 1, y - 1, 0], [x, y, 4], "#fff6d8", "#e2b74a"), circle(x, y, 3.4));
      }
      const { middle } = accessoryTones(color, "crown");
      for (const [x, gem] of [
        [-0.3 * width, middle],
        [0, "#3fa6e0"],
        [0.3 * width, middle],
      ] as const) {
        brush.fill(gem, ellipse(x, 1.5, 3.6, 3));
        brush.fill("rgb(255 255 255 / 0.7)", circle(x - 1.2, 0.5, 1.1));
      }
    }),
};

export const hardhat: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 12 }, (headWidth) => {
      const { brush } = wearer;
      const width = clamp(0.95 * headWidth, 54, 112);
      const half = width / 2;
      brush.solid(brush.gradientY(-3, 6, "#f2b51c", "#c98a06"), ellipse(0, 1, half + 11, 6.5));
      const shell = svgPath`M${-half} 0C${-half} ${-1.32 * half} ${half} ${-1.32 * half} ${half} 0Z`;
      brush.solid(brush.gradientX(-half, half, "#e6a40f", [0.35, "#ffd34d"], "#d6950a"), shell);
      const ridge = svgPath`M-5 0C-5 ${-0.9 * half} 5 ${-0.9 * half} 5 0Z`;
      brush.fill(brush.gradientX(-5, 5, "#e9a90f", "#ffdd6a", "#d99a08"), ridge);
      const shine = ellipse(-0.12 * width, -0.55 * half, 0.28 * width, 0.42 * half, 0, 3.55, 4.35);
      brush.stroke("rgb(255 255 255 / 0.75)", 3, shine);
      brush.fill("rgb(120 70 0 / 0.25)", rectangle(-half, -1.5, width, 2.5));
    }),
};

export const gradcap: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 8, scale: 1.35 }, (headWidth) => {
      const { brush, lag, phase } = wearer;
      const width = clamp(0.62 * headWidth, 40, 62);
      const [half, board] = [width / 2, 0.85 * width];
      brush.solid(
        brush.gradientY(-14, 4, "#2f3550", "#191c2c"),
        svgPath`M${-half} 2C${-half} -16 ${half} -16 ${half} 2Z`,
      );
      const top = polygon([
        [-board, -14],
        [0, -24],
        [board, -14],
        [0, -4],
      ]);
      brush.solid(brush.gradient([-board, -24], [board, -4], "#3a4160", "#1b1e2e"), top);
      brush.stroke("rgb(255 255 255 / 0.22)", 1.2, svgPath`M${-board + 2} -14L0 -23L${board - 2} -14`);
      const swing = clamp(2 * lag, -10, 10) + 2 * Math.sin(1.8 * phase);
      const end = 0.64 * board + swing;
      const cord = svgPath`M0 -14L${0.62 * board} -9Q${0.66 * board + 0.3 * swing} 2 ${end} 12`;
      brush.stroke("#e6b53e", 2, cord);
      brush.fill("#e6b53e", circle(0, -14, 2.6));
      brush.fill(brush.gradientY(10, 22, "#f2c858", "#c9952a"), rectangle(end - 3, 11, 6, 11, 2));
    }),
};

export const beret: Accessory = {
  drawInFront(wearer) {
    const { brush, body, color } = wearer;
    const { light, middle, dark, darkest, line } = accessoryTones(color, "beret");
    const width = clamp(0.8 * hatPlace(body).width, 48, 96);
    drawOnHead(wearer, { x: 0.08 * width, y: 5, turn: -0.22, scale: 1.25 }, () => {
      const felt = brush.radial([-0.2 * width, -12, 2], [0, -4, 0.6 * width], light, [0.65, middle], dark);
      brush.solid(felt, ellipse(0, -5, 0.56 * width, 13));
      brush.fill(darkest, ellipse(0, 3, 0.4 * width, 4, 0, 0, Math.PI));
      brush.fill(dark, rectangle(-2, -22, 4, 7, 2));
      brush.stroke(line, 1.2, ellipse(0, -5, 0.42 * width, 8, 0, 3.4, 6));
    });
  },
};

export const partyhat: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { x: 6, y: 8, turn: 0.2 + 0.03 * Math.sin(2 * wearer.phase), scale: 1.45 }, () => {
      const { brush, color } = wearer;
      const cone = svgPath`M-17 0L0 -46L17 0Q0 6 -17 0Z`;
      brush.solid(accessoryTones(color, "partyhat").middle, cone);
      brush.drawInside(cone, () => {
        for (let stripe = -4; stripe <= 5; stripe++) {
          const y = 10 * stripe;
          const band = svgPath`M-30 ${y}L30 ${y - 16}V${y - 11}L-30 ${y + 5}Z`;
          brush.fill(accessoryTones(color, "partyhatStripes").middle, band);
        }
        const shade = brush.gradientX(
          -17,
          17,
          "rgb(0 0 0 / 0.18)",
          [0.4, "rgb(255 255 255 / 0.18)"],
          "rgb(0 0 0 / 0.22)",
        );
        brush.fill(shade, cone);
      });
      const trim = Array.from({ length: 9 }, (_, index) => [-16 + 4 * index, index % 2 === 0 ? 2.5 : -1.5] as const);
      brush.stroke("#fff3da", 3, polyline(trim));
      brush.context.drawImage(furTexture("pompom", POMPOM), -9, -56, 18, 18);
    }),
};

export const wizard: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 8, scale: 1.2 }, (headWidth) => {
      const { brush, color, phase, lag } = wearer;
      const { light, middle, dark, darkest } = accessoryTones(color, "wizard");
      const width = clamp(0.95 * headWidth, 56, 104);
      brush.solid(brush.gradientY(-4, 6, middle, darkest), ellipse(0, 0, width / 2 + 6, 8));
      const tip = 8 + 3 * Math.sin(1.4 * phase) + clamp(lag, -6, 6);
      const foot = 0.3 * width;
      const cone = svgPath`M${-foot} -2Q${-0.12 * width} -40 ${tip + 6} -64Q${0.06 * width} -36 ${foot} -2Z`;
      brush.solid(brush.gradientX(-foot, foot, dark, [0.45, light], darkest), cone);
      brush.fill("#f3c94f", rectangle(-foot, -9, 2 * foot, 7, 3));
      for (const [x, y, radius] of [
        [-6, -22, 4.5],
        [6, -38, 3.2],
        [-1, -50, 2.4],
      ] as const) {
        brush.fill("#f7d870", star(x, y, 5, radius, 0.45 * radius));
      }
    }),
};

export const cap: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 4, scale: 1.25 }, (headWidth) => {
      const { brush, color } = wearer;
      const { light, middle, dark, darkest, line } = accessoryTones(color, "cap");
      const width = clamp(0.78 * headWidth, 46, 92);
      const half = width / 2;
      const visor = ellipse(0.42 * width, 1, 0.42 * width, 6.5, 0.06);
      brush.solid(brush.gradientY(-2, 6, middle, darkest), visor);
      const dome = svgPath`M${-half} 2C${-half} ${-0.62 * width} ${half} ${-0.62 * width} ${half} 2Z`;
      const cloth = brush.radial(
        [-0.18 * width, -0.36 * width, 2],
        [0, -0.16 * width, 0.62 * width],
        light,
        [0.6, middle],
        dark,
      );
      brush.solid(cloth, dome);
      brush.drawInside(dome, () => {
        for (const side of [-0.22, 0.22]) {
          const foot = side * width;
          brush.stroke(line, 1.3, svgPath`M${1.6 * foot} 2Q${0.9 * foot} ${-0.3 * width} 0 ${-0.46 * width}`);
        }
        brush.stroke("rgb(255 255 255 / 0.2)", 1.3, svgPath`M${-half + 3} -1H${half - 3}`, {
          dash: [2.2, 2.4],
          cap: "butt",
        });
      });
      brush.fill(dark, ellipse(0, -0.46 * width, 4.2, 2.6));
    }),
};

interface HeadOffset {
  readonly x?: number;
  readonly y: number;
  readonly turn?: number;
  readonly scale?: number;
}

/** Draws a hat at the top of the head, rotated to the slope of the head. `draw` receives the head's width in units. */
export function drawOnHead(
  { brush, body }: Wearer,
  { x = 0, y, turn = 0, scale }: HeadOffset,
  draw: (headWidth: number) => void,
): void {
  const head = hatPlace(body);
  brush.drawAt({ x: head.x + x, y: head.y + y, turn: head.turn + turn, scale }, () => draw(head.width));
}
