import { clamp } from "@shared/values/clamp";
import { type KeyboardEvent, type PointerEvent, useRef } from "react";
import { classNames } from "@/ui/class-names";
import { newGestureKey } from "../../../model/document/commit-keys";
import { type GradientStop, gradientColorAt, gradientToCss, sortStops } from "../../../model/paint/gradients";
import { useControlDrag } from "../../controls/use-undo-gesture";
import { ResolvedSwatch } from "../../tokens/resolved-swatch";

const ARROW_STEPS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowDown: -1, ArrowRight: 1, ArrowUp: 1 };

interface StopBarProps {
  readonly stops: readonly GradientStop[];
  readonly current: number;
  readonly onSelect: (index: number) => void;
  readonly onAdd: (stop: GradientStop) => void;
  /** Receives a dragged stop. The order of the stops must not change, so that the handle stays under the pointer. */
  readonly onDrag: (index: number, stop: GradientStop, key: string) => void;
  readonly onDrop: (index: number, stop: GradientStop, key: string) => void;
}

/** A preview of the gradient from left to right, with a handle for each stop. */
export function StopBar(props: StopBarProps) {
  const { stops, onAdd } = props;
  const bar = useRef<HTMLDivElement>(null);

  function percentAt({ clientX }: PointerEvent): number {
    const box = bar.current?.getBoundingClientRect();
    return box?.width ? Math.round(clamp(((clientX - box.left) / box.width) * 100, 0, 100)) : 50;
  }

  function addAtPointer(event: PointerEvent) {
    const at = percentAt(event);
    if (event.button === 0) onAdd({ color: gradientColorAt(stops, at), at });
  }

  const preview = gradientToCss({ kind: "gradient", type: "linear", angle: 90, stops: sortStops(stops) });
  return (
    <div ref={bar} className="relative mx-2">
      <div title="Click to add a stop" className="cursor-copy" onPointerDown={addAtPointer}>
        <ResolvedSwatch color={preview} className="h-6 w-full" />
      </div>
      {[...stops.entries()].map(([index, stop]) => (
        <StopHandle key={index} {...props} stop={stop} index={index} percentAt={percentAt} />
      ))}
    </div>
  );
}

interface StopHandleProps extends StopBarProps {
  readonly stop: GradientStop;
  readonly index: number;
  readonly percentAt: (event: PointerEvent) => number;
}

function StopHandle({ stops, stop, index, current, percentAt, onSelect, onDrag, onDrop }: StopHandleProps) {
  /** The commit key of a drag. All moves and the final sorting share it, so that they are one undo step. */
  const dragKey = useRef("");
  const drag = useControlDrag({
    onStart() {
      dragKey.current = newGestureKey("stopdrag");
      return true;
    },
    onMove: (event) => onDrag(index, { ...stop, at: percentAt(event) }, dragKey.current),
  });

  function endDrag() {
    const isSorted = sortStops(stops).every((other, place) => other === stops[place]);
    if (!isSorted) onDrop(index, stop, dragKey.current);
    drag.onLostPointerCapture();
  }

  /** Moves a stop with the arrow keys. It cannot pass its neighbours, so that the focus stays on the same stop. */
  function stepWithArrows(event: KeyboardEvent) {
    const step = ARROW_STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const at = clamp(
      stop.at + step * (event.shiftKey ? 10 : 1),
      stops[index - 1]?.at ?? 0,
      stops[index + 1]?.at ?? 100,
    );
    onDrag(index, { ...stop, at }, `stopkeys:${index}`);
  }

  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={`Stop ${index + 1}`}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={stop.at}
      title={`${stop.color} at ${stop.at}%`}
      className="absolute top-0 grid size-6 -translate-x-1/2 cursor-ew-resize touch-none place-items-center rounded-full"
      style={{ left: `${clamp(stop.at, 0, 100)}%` }}
      {...drag}
      onLostPointerCapture={endDrag}
      onFocus={() => onSelect(index)}
      onKeyDown={stepWithArrows}
    >
      <span
        className={classNames(
          "size-4 rounded-full border-2 border-white",
          index === current ? "ring-2 ring-accent" : "ring ring-black/40",
        )}
        style={{ backgroundColor: stop.color }}
      />
    </div>
  );
}
