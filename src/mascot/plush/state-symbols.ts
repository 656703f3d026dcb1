import type { Box } from "./body-geometry";
import { type Brush, circle, svgPath } from "./brush";

/** A small symbol of the mascot's state, which floats at the upper right of the body. */
export type StateSymbol = "dots" | "z" | "question" | "bang" | "steam";

/** The font of the app's user interface. */
const SYMBOL_FONT = "Commissioner Variable, system-ui, sans-serif";

/** Draws a state's symbol next to the body. `phase` is the animation time in seconds. */
export function drawStateSymbol(brush: Brush, body: Box, symbol: StateSymbol, ink: string, phase: number): void {
  brush.drawAt({ x: body.x1 - 4, y: body.y0 - 6 }, () => SYMBOLS[symbol](brush, ink, phase));
}

const SYMBOLS: Readonly<Record<StateSymbol, (brush: Brush, ink: string, phase: number) => void>> = {
  dots(brush, ink, phase) {
    for (const index of [0, 1, 2]) {
      const opacity = (2.2 * phase) % 3.6 > index ? 0.9 : 0.25;
      brush.drawAt({ x: -14 + 12 * index, y: 2 * Math.sin(3 * phase + index), opacity }, () =>
        brush.fill(ink, circle(0, 0, 4.2)),
      );
    }
  },
  z(brush, ink, phase) {
    for (const index of [0, 1, 2]) {
      const risen = (0.45 * phase + index / 3) % 1;
      const place = { x: -8 + 18 * risen + 4 * Math.sin(6 * risen), y: 16 - 40 * risen, opacity: 1 - risen };
      brush.drawAt(place, () => drawText(brush, "z", ink, `600 ${12 + 14 * risen}px`));
    }
  },
  question: (brush, ink, phase) =>
    brush.drawAt({ x: 0, y: 4 * Math.sin(2.4 * phase) }, () => drawText(brush, "?", ink, "600 22px")),
  bang: (brush, ink) => brush.drawAt({ x: 0, y: 4 }, () => drawText(brush, "!", ink, "700 28px")),
  steam(brush, ink) {
    for (const x of [-12, -2, 8]) brush.stroke(ink, 3, svgPath`M${x} 10Q${x - 4} 0 ${x} -8`);
  },
};

/** Draws a text, horizontally centred and with its baseline at 0. The weight and size are written as in CSS. */
export function drawText({ context }: Brush, text: string, color: string, weightAndSize: string): void {
  context.font = `${weightAndSize} ${SYMBOL_FONT}`;
  context.textAlign = "center";
  context.fillStyle = color;
  context.fillText(text, 0, 0);
}
