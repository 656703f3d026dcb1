export const RULER_SIZE = 20;

const RULER_STEPS = [1, 2, 5, 10, 20, 25, 50, 100, 200, 250, 500, 1000, 2000, 2500, 5000, 10_000, 20_000];
const LARGEST_STEP = 50_000;
const MIN_MAJOR_GAP_PX = 64;
const MIN_MINOR_GAP_PX = 6;
const MAX_TICKS = 2000;

/** The scale of one axis: the viewport's offset and zoom, and the page coordinate at which the ruler shows 0. */
export interface RulerScale {
  readonly offset: number;
  readonly zoom: number;
  readonly origin: number;
}

export interface RulerTick {
  /** The position of the tick on the canvas surface. */
  readonly at: number;
  readonly value: number;
  readonly major: boolean;
}

export function rulerToScreen(value: number, { offset, zoom, origin }: RulerScale): number {
  return (origin + value) * zoom + offset;
}

export function rulerTicks(length: number, scale: RulerScale): RulerTick[] {
  const { offset, zoom, origin } = scale;
  if (zoom <= 0 || length <= 0) return [];
  const step = RULER_STEPS.find((size) => size * zoom >= MIN_MAJOR_GAP_PX) ?? LARGEST_STEP;
  const division = [5, 2].find((parts) => step % parts === 0 && (step / parts) * zoom >= MIN_MINOR_GAP_PX) ?? 1;
  const minorStep = step / division;
  const first = Math.floor((-offset / zoom - origin) / minorStep);
  const last = Math.ceil(((length - offset) / zoom - origin) / minorStep);
  return Array.from({ length: Math.min(last - first + 1, MAX_TICKS) }, (_, index) => {
    const value = (first + index) * minorStep;
    return { at: rulerToScreen(value, scale), value, major: (first + index) % division === 0 };
  });
}
