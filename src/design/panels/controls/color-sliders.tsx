import { clamp } from "@shared/values/clamp";
import type { KeyboardEvent } from "react";
import { type Hsv, hsvToHex } from "./hsv";
import { useDragInBox } from "./use-undo-gesture";

const HUE_GRADIENT = "linear-gradient(to right, #f00, #ff0, #0f0, #0ff, #00f, #f0f, #f00)";
const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};

interface ColorSliderProps {
  readonly color: Hsv;
  readonly onChange: (color: Hsv) => void;
}

export function SaturationSquare({ color, onChange }: ColorSliderProps) {
  const drag = useDragInBox((x, y) => onChange({ h: color.h, s: x, v: 1 - y }));
  const moveKnob = (x: number, y: number) =>
    onChange({ h: color.h, s: clamp(color.s + x / 100, 0, 1), v: clamp(color.v + y / 100, 0, 1) });
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label="Saturation and brightness"
      aria-valuenow={Math.round(color.s * 100)}
      aria-valuetext={hsvToHex(color)}
      className="relative h-32 cursor-crosshair touch-none rounded-sm forced-color-adjust-none"
      style={{ background: `linear-gradient(transparent, #000), linear-gradient(to right, #fff, ${pureHue(color)})` }}
      onKeyDown={(event) => stepByArrow(event, moveKnob)}
      {...drag}
    >
      <Knob x={color.s} y={1 - color.v} color={hsvToHex(color)} />
    </div>
  );
}

export function HueBar({ color, onChange }: ColorSliderProps) {
  const drag = useDragInBox((x) => onChange({ ...color, h: x * 360 }));
  const moveHue = (x: number, y: number) => onChange({ ...color, h: clamp(color.h + x + y, 0, 360) });
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label="Hue"
      aria-valuemax={360}
      aria-valuenow={Math.round(color.h)}
      className="relative h-3 cursor-ew-resize touch-none rounded-full forced-color-adjust-none"
      style={{ background: HUE_GRADIENT }}
      onKeyDown={(event) => stepByArrow(event, moveHue)}
      {...drag}
    >
      <Knob x={color.h / 360} y={0.5} color={pureHue(color)} />
    </div>
  );
}

function Knob({ x, y, color }: { readonly x: number; readonly y: number; readonly color: string }) {
  return (
    <span
      className="pointer-events-none absolute size-3.5 -translate-1/2 rounded-full border-2 border-[#fff] shadow-sm"
      style={{ left: `${x * 100}%`, top: `${y * 100}%`, backgroundColor: color }}
    />
  );
}

function stepByArrow(event: KeyboardEvent, step: (x: number, y: number) => void): void {
  const direction = ARROWS[event.key];
  if (!direction) return;
  event.preventDefault();
  const size = event.shiftKey ? 10 : 1;
  step(direction[0] * size, direction[1] * size);
}

function pureHue({ h }: Hsv): string {
  return hsvToHex({ h, s: 1, v: 1 });
}
