import type { Point } from "../face/eye";

/** A gradient stop: a colour, optionally with an offset from 0 to 1. Stops without offsets are spread evenly. */
type Stop = string | readonly [offset: number, color: string];
type Style = string | CanvasGradient;

interface StrokeOptions {
  readonly dash?: readonly number[];
  readonly cap?: CanvasLineCap;
  readonly isRaised?: boolean;
}

/** Draws the parts of a plush mascot: filled and stroked shapes with gradients, which can cast a shadow. */
export interface Brush {
  readonly context: CanvasRenderingContext2D;
  fill(style: Style, shape: Path2D): void;
  /** Fills a solid part, which casts a soft shadow on the layers below. */
  solid(style: Style, shape: Path2D): void;
  /** Strokes a shape with round caps and joins. A raised line casts a shadow. */
  stroke(style: Style, width: number, shape: Path2D, options?: StrokeOptions): void;
  gradientX(from: number, to: number, ...stops: readonly Stop[]): CanvasGradient;
  gradientY(from: number, to: number, ...stops: readonly Stop[]): CanvasGradient;
  gradient(from: Point, to: Point, ...stops: readonly Stop[]): CanvasGradient;
  /** Creates a gradient between two circles, given as [x, y, radius]. */
  radial(from: Circle, to: Circle, ...stops: readonly Stop[]): CanvasGradient;
  /** Draws in a moved, rotated or scaled coordinate system. */
  drawAt(place: Placement, draw: () => void): void;
  /** Clips everything that `draw` draws to the shape. */
  drawInside(shape: Path2D, draw: () => void): void;
}

type Circle = readonly [x: number, y: number, radius: number];

interface Placement {
  readonly x: number;
  readonly y: number;
  /** The rotation, in radians. */
  readonly turn?: number;
  readonly scale?: number;
  readonly opacity?: number;
}

const SHADOW = { color: "rgb(40 25 10 / 0.28)", blur: 4, offset: 1.6 };

/** `pixelsPerUnit` scales the shadows, because the context's transform does not affect them. */
export function createBrush(context: CanvasRenderingContext2D, pixelsPerUnit: number): Brush {
  function withShadow(draw: () => void): void {
    context.shadowColor = SHADOW.color;
    context.shadowBlur = SHADOW.blur * pixelsPerUnit;
    context.shadowOffsetY = SHADOW.offset * pixelsPerUnit;
    draw();
    context.shadowColor = "transparent";
  }
  function fill(style: Style, shape: Path2D): void {
    context.fillStyle = style;
    context.fill(shape);
  }
  function withSavedContext(draw: () => void): void {
    context.save();
    try {
      draw();
    } finally {
      context.restore();
    }
  }

  return {
    context,
    fill,
    solid: (style, shape) => withShadow(() => fill(style, shape)),
    stroke(style, width, shape, { dash = [], cap = "round", isRaised } = {}) {
      context.strokeStyle = style;
      context.lineWidth = width;
      context.lineCap = cap;
      context.lineJoin = "round";
      context.setLineDash([...dash]);
      if (isRaised) withShadow(() => context.stroke(shape));
      else context.stroke(shape);
    },
    gradientX: (from, to, ...stops) => withStops(context.createLinearGradient(from, 0, to, 0), stops),
    gradientY: (from, to, ...stops) => withStops(context.createLinearGradient(0, from, 0, to), stops),
    gradient: (from, to, ...stops) => withStops(context.createLinearGradient(...from, ...to), stops),
    radial: (from, to, ...stops) => withStops(context.createRadialGradient(...from, ...to), stops),
    drawAt({ x, y, turn = 0, scale = 1, opacity = 1 }, draw) {
      withSavedContext(() => {
        context.translate(x, y);
        context.rotate(turn);
        context.scale(scale, scale);
        context.globalAlpha *= opacity;
        draw();
      });
    },
    drawInside(shape, draw) {
      withSavedContext(() => {
        context.clip(shape);
        draw();
      });
    },
  };
}

function withStops(gradient: CanvasGradient, stops: readonly Stop[]): CanvasGradient {
  for (const [index, stop] of stops.entries()) {
    const [offset, color] = typeof stop === "string" ? [index / (stops.length - 1), stop] : stop;
    gradient.addColorStop(offset, color);
  }
  return gradient;
}

/** Creates a path from SVG path data, in which numbers and points can be inserted: svgPath`M${x} ${y}L${point}Z`. */
export function svgPath(text: TemplateStringsArray, ...values: readonly (number | Point)[]): Path2D {
  return new Path2D(
    String.raw({ raw: text }, ...values.map((value) => (typeof value === "number" ? value : value.join(" ")))),
  );
}

export function ellipse(x: number, y: number, rx: number, ry: number, turn = 0, from = 0, to = 2 * Math.PI): Path2D {
  const shape = new Path2D();
  shape.ellipse(x, y, Math.max(rx, 0), Math.max(ry, 0), turn, from, to);
  return shape;
}

export function circle(x: number, y: number, radius: number, from = 0, to = 2 * Math.PI): Path2D {
  return ellipse(x, y, radius, radius, 0, from, to);
}

/** Returns a rectangle with rounded corners. The radii may differ: top left, top right, bottom right, bottom left. */
export function rectangle(x: number, y: number, width: number, height: number, radii: number | number[] = 0): Path2D {
  const shape = new Path2D();
  shape.roundRect(x, y, width, height, radii);
  return shape;
}

export function polygon(points: readonly Point[]): Path2D {
  return new Path2D(`${openPathText(points)}Z`);
}

export function polyline(points: readonly Point[]): Path2D {
  return new Path2D(openPathText(points));
}

/** Returns a star that points up. Its points lie alternately on the outer and the inner circle. */
export function star(x: number, y: number, points: number, outer: number, inner: number): Path2D {
  return polygon(
    Array.from({ length: 2 * points }, (_, index): Point => {
      const angle = (index * Math.PI) / points - Math.PI / 2;
      const radius = index % 2 === 0 ? outer : inner;
      return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
    }),
  );
}

/** Combines shapes so that they are filled or stroked as one and cast a single shadow. */
export function combinePaths(...shapes: readonly Path2D[]): Path2D {
  const all = new Path2D();
  for (const shape of shapes) all.addPath(shape);
  return all;
}

function openPathText(points: readonly Point[]): string {
  return `M${points.map((point) => point.join(" ")).join("L")}`;
}
