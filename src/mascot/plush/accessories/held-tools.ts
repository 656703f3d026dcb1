import { clamp } from "@/mascot/clamp";
import type { Point } from "@/mascot/face/eye";
import { circle, combinePaths, ellipse, polygon, polyline, rectangle, svgPath } from "../brush";
import { easeInOutQuad } from "../expression-cycle";
import type { Accessory, FacingWearer } from "./accessory";
import { handPlace, pointBetween } from "./places";
import { accessoryTones } from "./tones";

/** A magnifier that the mascot lifts to its right eye when it looks for something. */
export const magnifier: Accessory = {
  raisedIn: ["thinking", "searching", "curious", "suspicious"],
  magnifies: 0.38,
  drawBehindArms(wearer) {
    const { brush, face, raised } = wearer;
    const hand = handPlace(wearer);
    const eye = face.eyes[1];
    const radius = clamp(0.92 * Math.max(eye.rx, eye.ry) + 7, 14, 28);
    const [x, y] = pointBetween([hand.x + 6, hand.y - radius - 12], [eye.x + 2, eye.y], easeInOutQuad(raised));
    const length = Math.hypot(hand.x - x, hand.y - y) || 1;
    const pointOnHandle = (distance: number): Point => [
      x + ((hand.x - x) / length) * (radius + distance),
      y + ((hand.y - y) / length) * (radius + distance),
    ];
    brush.stroke("#5b3b22", 9, polyline([pointOnHandle(0), pointOnHandle(28)]), { isRaised: true });
    brush.stroke("#a8754a", 5, polyline([pointOnHandle(4), pointOnHandle(28)]));
    brush.stroke("#c99b45", 10, polyline([pointOnHandle(0), pointOnHandle(5)]), { cap: "butt" });

    const glass = brush.radial(
      [x - 0.4 * radius, y - 0.4 * radius, 0],
      [x, y, radius],
      "rgb(255 255 255 / 0.34)",
      [0.7, "rgb(210 232 248 / 0.16)"],
      "rgb(160 200 230 / 0.28)",
    );
    brush.fill(glass, circle(x, y, radius));
    const rim = brush.gradient(
      [x - radius, y - radius],
      [x + radius, y + radius],
      "#f0dc98",
      [0.45, "#c39a44"],
      "#7f5f22",
    );
    brush.stroke(rim, 5, circle(x, y, radius), { isRaised: true });
    brush.stroke("rgb(255 255 255 / 0.85)", 2.2, circle(x, y, radius - 5.5, 3.55, 4.45));
    brush.stroke("rgb(255 255 255 / 0.4)", 1.4, circle(x, y, radius - 5.5, 0.35, 0.75));
  },
};

export const mug: Accessory = {
  drawInFront: (wearer) =>
    drawInHand(wearer, { x: 20, y: -12, scale: 1.45 }, () => {
      const { brush, color, phase } = wearer;
      const { light, dark } = accessoryTones(color, "mug");
      brush.stroke(dark, 3.4, circle(11, 1, 5.5, -1.2, 1.2), { isRaised: true });
      brush.solid(brush.gradientX(-11, 11, dark, [0.4, light], dark), rectangle(-11, -12, 22, 25, [2, 2, 6, 6]));
      brush.fill("#6b3f22", ellipse(0, -11, 9.5, 2.6));
      brush.fill("rgb(255 255 255 / 0.35)", rectangle(-8, -7, 2.4, 15));
      for (const wisp of [0, 1]) {
        const risen = (0.8 * phase + 0.5 * wisp) % 1;
        brush.drawAt({ x: 6 * wisp, y: 0, opacity: 0.8 * Math.sin(Math.PI * risen) }, () => {
          const steam = svgPath`M-3 ${-15 - 4 * risen}C-7 ${-20 - 10 * risen} 1 ${-24 - 10 * risen} -3 ${-30 - 10 * risen}`;
          brush.stroke("rgb(180 180 190 / 0.55)", 2, steam);
        });
      }
    }),
};

export const clipboard: Accessory = {
  drawInFront(wearer) {
    const { brush, state, phase } = wearer;
    const turn = 0.18 + (state === "writing" ? 0.03 * Math.sin(6 * phase) : 0);
    drawInHand(wearer, { x: 22, y: -20, turn, scale: 1.4 }, () => {
      brush.solid(brush.gradientX(-16, 16, "#a7743f", "#c99258", "#94632f"), rectangle(-16, -22, 32, 42, 4));
      brush.fill("#fbfaf6", rectangle(-12, -16, 24, 33, 2));
      brush.fill(brush.gradientX(-8, 8, "#9ea2ab", "#e3e5ea", "#8e929b"), rectangle(-8, -25, 16, 8, 3));
      brush.stroke("#c4c7cf", 1.6, combinePaths(...[-9, -2, 5, 12].map((y) => svgPath`M-3 ${y}H8`)));
      brush.stroke("#2fa36b", 1.8, combinePaths(...[-9, -2, 5].map((y) => svgPath`M-9 ${y}L-7 ${y + 2}L-4 ${y - 2}`)));
    });
  },
};

export const pencil: Accessory = {
  drawInFront(wearer) {
    const { brush, state, phase } = wearer;
    const turn = 0.5 + (state === "writing" ? 0.12 * Math.sin(12 * phase) : 0);
    drawInHand(wearer, { x: 14, y: -16, turn, scale: 1.4 }, () => {
      brush.solid(brush.gradientX(-4, 4, "#e0a21a", "#ffd14a", "#c98a0c"), rectangle(-4, -26, 8, 30, 1.5));
      brush.fill("#f29aa6", rectangle(-4, -34, 8, 6, [3, 3, 0, 0]));
      brush.fill(brush.gradientX(-4, 4, "#9ea2ab", "#e3e5ea", "#8e929b"), rectangle(-4, -29, 8, 4));
      brush.fill("#f3d9b1", svgPath`M-4 4H4L0 14Z`);
      brush.fill("#33333a", svgPath`M-1.6 10.4H1.6L0 14Z`);
      brush.fill("rgb(255 255 255 / 0.45)", rectangle(-2.6, -25, 1.6, 28));
    });
  },
};

export const flask: Accessory = {
  drawInFront(wearer) {
    const { brush, phase } = wearer;
    drawInHand(wearer, { x: 20, y: -14, turn: 0.08 * Math.sin(2.2 * phase), scale: 1.4 }, () => {
      const glass = svgPath`M-4 -18V-7L-13 9Q-15 14 -9 14H9Q15 14 13 9L4 -7V-18Z`;
      brush.solid("rgb(225 238 248 / 0.6)", glass);
      brush.drawInside(glass, () => {
        const level = 1 + 0.8 * Math.sin(3 * phase);
        brush.fill(brush.gradientY(0, 14, "#7be0b0", "#2fa36b"), rectangle(-16, level, 32, 14));
        for (const bubble of [0, 1, 2]) {
          const risen = (0.9 * phase + bubble / 3) % 1;
          const shape = circle(-5 + 5 * bubble, 12 - 12 * risen, 1.4 + 0.3 * bubble);
          brush.fill(`rgb(255 255 255 / ${0.8 * (1 - risen)})`, shape);
        }
      });
      brush.stroke("rgb(110 140 170 / 0.9)", 1.6, glass);
      brush.fill("#a7743f", rectangle(-5.5, -22, 11, 5, 1.5));
      brush.fill("rgb(255 255 255 / 0.6)", rectangle(-10, 5, 1.6, 6));
    });
  },
};

export const rocket: Accessory = {
  drawInFront(wearer) {
    const { brush, phase } = wearer;
    const lift = 3 * Math.abs(Math.sin(3 * phase));
    drawInHand(wearer, { x: 18, y: -26 - lift, turn: 0.35, scale: 1.35 }, () => {
      const flame = 8 + 2.5 * Math.sin(22 * phase);
      const fire = brush.gradientY(10, 24 + flame, "#fff3b0", [0.4, "#ffb43a"], "rgb(240 80 40 / 0)");
      brush.fill(fire, svgPath`M-4.5 11Q0 ${14 + 1.6 * flame} 4.5 11Z`);
      const fins = [-1, 1].map((side) =>
        polygon([
          [5 * side, 2],
          [11 * side, 12],
          [5 * side, 10],
        ]),
      );
      brush.fill("#e2525d", combinePaths(...fins));
      const hull = svgPath`M0 -20C8 -12 7 4 5 11H-5C-7 4 -8 -12 0 -20Z`;
      brush.solid(brush.gradientX(-7, 7, "#c9ccd4", [0.45, "#fff"], "#a9adb7"), hull);
      brush.drawInside(hull, () => brush.fill("#e2525d", rectangle(-8, -21, 16, 7)));
      brush.fill(brush.radial([-1, -5, 0], [0, -4, 4], "#bfe6ff", "#3d7bbf"), circle(0, -4, 3.6));
      brush.stroke("#8e929b", 1.2, circle(0, -4, 3.6));
    });
  },
};

export const envelope: Accessory = {
  drawInFront(wearer) {
    const { brush, phase } = wearer;
    drawInHand(wearer, { x: 20, y: -16, turn: -0.15 + 0.05 * Math.sin(2 * phase), scale: 1.4 }, () => {
      brush.solid(brush.gradientY(-10, 10, "#fffdf7", "#ebe3d2"), rectangle(-15, -10, 30, 20, 2.5));
      const folds = svgPath`M-14 -9L0 2L14 -9M-14 9L-4 0M14 9L4 0`;
      brush.stroke("rgb(150 130 100 / 0.55)", 1.2, folds);
      brush.fill(brush.radial([-1, 1, 0], [0, 2, 5], "#f2737d", "#c23845"), circle(0, 2, 4.2));
    });
  },
};

/** Draws a tool in the right hand, so that it moves with the arm. */
function drawInHand(
  wearer: FacingWearer,
  place: Parameters<FacingWearer["brush"]["drawAt"]>[0],
  draw: () => void,
): void {
  const { x, y } = handPlace(wearer);
  wearer.brush.drawAt({ ...place, x: x + place.x, y: y + place.y }, draw);
}
