import { clamp } from "@/mascot/clamp";
import { mascotGradient, mixHex } from "@/mascot/colors";
import type { MascotState } from "@/mascot/states";
import { circle, combinePaths, ellipse, polygon, rectangle, star as starShape, svgPath } from "../brush";
import { furTexture } from "../fur-texture";
import { adjustHsl, cssColor, parseHex } from "../rgb";
import { drawText } from "../state-symbols";
import type { Accessory } from "./accessory";
import { drawOnHead } from "./hats";
import { eyeLine, hatPlace } from "./places";
import { accessoryTones } from "./tones";

const ANTENNA_GLOWS_IN: readonly MascotState[] = ["thinking", "working", "searching", "writing"];

/** An antenna with a bulb that glows while the bot works. */
export const antenna: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 6, scale: 1.2 }, () => {
      const { brush, state, phase, lag } = wearer;
      const [x, y] = [clamp(2.4 * lag, -16, 16), -34 + clamp(lag, -6, 8)];
      brush.stroke("#3a3a42", 4, svgPath`M0 0Q0 -18 ${x} ${y}`, { isRaised: true });
      brush.fill("#4a4a54", rectangle(-7, -4, 14, 7, 3));
      const isGlowing = ANTENNA_GLOWS_IN.includes(state);
      const glow = 0.5 + 0.5 * Math.sin(8 * phase);
      if (isGlowing) brush.fill(`rgb(255 226 120 / ${0.4 * glow})`, circle(x, y, 14));
      const colors = isGlowing ? (["#fff6c8", "#f2b632"] as const) : (["#ffd0d4", "#e2525d"] as const);
      brush.fill(brush.radial([x - 2.5, y - 2.5, 0], [x, y, 8], ...colors), circle(x, y, 7.5));
    }),
};

export const eyestalks: Accessory = {
  drawInFront: (wearer) =>
    drawOnHead(wearer, { y: 8 }, () => {
      const { brush, color, phase, lag } = wearer;
      const fur = parseHex(mascotGradient(color)[1]);
      const [light, dark] = [cssColor(adjustHsl(fur, 1, -0.06)), cssColor(adjustHsl(fur, 1.05, -0.2))];
      const glance = 2.2 * Math.sin(0.9 * phase);
      for (const side of [-1, 1]) {
        const x = 28 * side + clamp(2 * lag, -10, 10) + 2 * Math.sin(1.7 * phase + side);
        const y = -40 + clamp(lag, -5, 6) + 1.5 * Math.sin(2.1 * phase + side);
        const stalk = svgPath`M${16 * side} 0Q${16 * side} -24 ${x} ${y}`;
        brush.stroke(dark, 9, stalk, { isRaised: true });
        brush.stroke(light, 6, stalk);
        brush.solid(light, circle(x, y, 13));
        brush.fill(brush.radial([x - 3, y - 3, 1], [x, y, 10], "#fff", "#e8e6ef"), circle(x, y, 9.5));
        brush.fill("#16161c", circle(x + glance, y + 1, 5.2));
        brush.fill("#fff", circle(x + glance - 1.8, y - 1.2, 1.6));
      }
    }),
};

/** Goggles that are pushed up to the forehead. */
export const goggles: Accessory = {
  drawInFront(wearer) {
    const { brush, body } = wearer;
    const head = hatPlace(body);
    const width = clamp(0.9 * head.width, 50, 104);
    const radius = clamp(0.17 * width, 9, 16);
    const y = Math.min(head.y + 16, eyeLine(wearer) - radius - 12);
    brush.drawAt({ x: head.x, y, turn: head.turn }, () => {
      const strap = svgPath`M${-width / 2 - 4} 2Q0 -4 ${width / 2 + 4} 2`;
      brush.stroke("#5b3b22", 6, strap, { isRaised: true });
      for (const side of [-1, 1]) {
        const x = side * (radius + 2);
        const rim = brush.gradientX(x - radius, x + radius, "#8a6a3e", "#c99b45", "#7f5f22");
        brush.solid(rim, circle(x, 0, radius + 3));
        const glass = brush.radial(
          [x - 0.4 * radius, -0.4 * radius, 0],
          [x, 0, radius],
          "#d8f1ff",
          [0.6, "#7fb6dc"],
          "#3d6f9a",
        );
        brush.fill(glass, circle(x, 0, radius));
        brush.stroke("rgb(255 255 255 / 0.8)", 1.8, circle(x, 0, radius - 3, 3.6, 4.4));
      }
      brush.fill("#7f5f22", rectangle(-3, -2.5, 6, 5, 2));
    });
  },
};

export const bow: Accessory = {
  drawInFront({ brush, body, color, phase }) {
    const { light, middle, dark } = accessoryTones(color, "bow");
    const top = body.topAt(body.anchor.x);
    const y = top + 0.12 * (body.box.y1 - top);
    const x = Math.max(body.leftEdge(y) + 14, body.anchor.x - 34);
    brush.drawAt({ x, y, turn: -0.35 + 0.04 * Math.sin(1.6 * phase), scale: 1.3 }, () => {
      for (const side of [-1, 1]) {
        const silk = brush.radial([10 * side, -3, 1], [12 * side, 0, 16], light, [0.7, middle], dark);
        const loop = svgPath`M0 0C${8 * side} -16 ${24 * side} -14 ${21 * side} 0C${24 * side} 14 ${8 * side} 16 0 0Z`;
        brush.solid(silk, loop);
      }
      const dots = [
        [-14, -4],
        [-9, 5],
        [13, -5],
        [16, 4],
        [8, -1],
      ] as const;
      brush.fill("rgb(255 255 255 / 0.75)", combinePaths(...dots.map(([dotX, dotY]) => circle(dotX, dotY, 1.7))));
      brush.fill(dark, ellipse(0, 0, 5.5, 6.5));
      brush.fill("rgb(255 255 255 / 0.35)", circle(-1.5, -2, 1.6));
    });
  },
};

export const flower: Accessory = {
  drawInFront({ brush, body, phase, lag }) {
    const top = body.topAt(body.anchor.x);
    const y = top + 0.14 * (body.box.y1 - top);
    const x = Math.min(body.rightEdge(y) - 14, body.anchor.x + 36);
    brush.drawAt({ x, y, turn: 0.08 * Math.sin(1.3 * phase) + clamp(0.03 * lag, -0.2, 0.2), scale: 1.35 }, () => {
      brush.fill("#5fae5a", ellipse(-9, 9, 8, 4, 0.6));
      for (let petal = 0; petal < 8; petal++) {
        brush.drawAt({ x: 0, y: 0, turn: (petal * Math.PI) / 4 }, () =>
          brush.solid(brush.gradientY(-3, -16, "#fff", "#f1ece4"), ellipse(0, -9, 4.2, 8)),
        );
      }
      brush.fill(brush.radial([-1.5, -1.5, 0], [0, 0, 6], "#ffe27a", "#e8a21d"), circle(0, 0, 5.5));
      const seeds = [0, 1, 2, 3, 4, 5].map((angle) => circle(2.6 * Math.cos(angle), 2.6 * Math.sin(angle), 0.8));
      brush.fill("rgb(150 80 0 / 0.35)", combinePaths(...seeds));
    });
  },
};

export const star: Accessory = {
  drawInFront({ brush, body, phase, lag }) {
    const top = body.topAt(body.anchor.x);
    const y = top + 0.12 * (body.box.y1 - top);
    const x = Math.max(body.leftEdge(y) + 16, body.anchor.x - 40);
    const turn = -0.25 + 0.07 * Math.sin(1.2 * phase) + clamp(0.03 * lag, -0.2, 0.2);
    brush.drawAt({ x, y, turn, scale: 1.3 }, () => {
      const shape = starShape(0, 0, 5, 12.5, 5.4);
      brush.stroke("#f2b632", 4, shape, { isRaised: true });
      brush.fill(brush.radial([-3, -4, 1], [0, 0, 13], "#fff1a6", [0.6, "#ffd34d"], "#f2a91e"), shape);
      brush.fill("rgb(255 255 255 / 0.65)", ellipse(-2.5, -4.5, 2.2, 1.4, -0.5));
    });
  },
};

/** Two crossed plasters on the forehead. */
export const bandage: Accessory = {
  drawInFront(wearer) {
    const { brush, body } = wearer;
    const y = eyeLine(wearer) - 26;
    brush.drawAt({ x: body.rightEdge(y) - 22, y, turn: -0.6, scale: 1.35 }, () => {
      const holes = [-11, -7, 7, 11].flatMap((x) => [circle(x, -2, 0.9), circle(x, 2, 0.9)]);
      for (const turn of [0, Math.PI / 2]) {
        brush.drawAt({ x: 0, y: 0, turn }, () => {
          brush.solid(brush.gradientY(-5, 5, "#f6d9b6", "#e2b98c"), rectangle(-15, -5, 30, 10, 5));
          brush.fill("rgb(160 110 70 / 0.35)", combinePaths(...holes));
        });
      }
      brush.fill("#efc9a0", rectangle(-5, -5, 10, 10, 2));
    });
  },
};

/** A speech bubble with a question mark. */
export const question: Accessory = {
  drawInFront({ brush, body: { box }, phase }) {
    brush.drawAt({ x: box.x1 - 8, y: box.y0 - 2 + 2 * Math.sin(2.4 * phase), scale: 1.3 }, () => {
      const tail = polygon([
        [-8, 9],
        [-13, 16],
        [-1, 9],
      ]);
      const bubble = rectangle(-15, -15, 30, 24, 9);
      brush.stroke("rgb(226 82 93 / 0.6)", 3.2, combinePaths(bubble, tail));
      brush.solid("#fff", combinePaths(bubble, tail));
      brush.drawAt({ x: 0, y: 4 }, () => drawText(brush, "?", "#e2525d", "700 19px"));
    });
  },
};

/** Two leaves that grow out of the head. */
export const sprout: Accessory = {
  drawBehindBody({ brush, body, color, phase, lag }) {
    const { centreX } = body.box;
    const top = body.topAt(centreX);
    const green = mascotGradient(color)[1];
    const leaf = furTexture("leaf", mixHex(green, "#ffffff", 0.08));
    const sway = 3 * Math.sin(1.3 * phase) + 2 * lag;
    const x = centreX + 0.3 * sway;
    brush.stroke(mixHex(green, "#000000", 0.25), 5, svgPath`M${centreX} ${top + 8}L${x} ${top - 8}`);
    for (const side of [-1, 1]) {
      brush.drawAt({ x, y: top - 6, turn: ((42 * side + 1.4 * sway) * Math.PI) / 180 }, () =>
        brush.context.drawImage(leaf, -24, -46, 48, 48),
      );
    }
  },
};
