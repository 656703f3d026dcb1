import { RotateCcw } from "lucide-react";
import { type KeyboardEvent, type PointerEvent, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { effortLabel } from "./effort-label";

export interface EffortSliderProps {
  /** Ordered from lowest to highest. */
  readonly levels: readonly string[];
  /** Index of the selected level; -1 if none is selected. */
  readonly index: number;
  readonly modelLabel: string;
  readonly saving: boolean;
  readonly onPick: (level: string) => void;
  /** Restores the model's default. */
  readonly onReset?: () => void;
}

const THUMB = 26;
const MARGIN = 3;
const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

/** Selects an effort level by dragging, with the arrow keys, or by clicking its label. */
export function EffortSlider({ levels, index, modelLabel, saving, onPick, onReset }: EffortSliderProps) {
  const track = useRef<HTMLDivElement>(null);
  const [dragged, setDragged] = useState<number>();
  const last = Math.max(1, levels.length - 1);
  const shown = dragged ?? index;
  const durationClass = dragged === undefined ? "duration-sheet" : "duration-fold";

  function stopAt({ clientX }: PointerEvent): number {
    const { left = 0, width = 0 } = track.current?.getBoundingClientRect() ?? {};
    const usable = width - THUMB - 2 * MARGIN;
    const fraction = usable > 0 ? (clientX - left - MARGIN - THUMB / 2) / usable : 0;
    return Math.min(levels.length - 1, Math.round(Math.min(1, Math.max(0, fraction)) * last));
  }
  function pickStop(stop: number) {
    const level = levels[stop];
    if (level !== undefined && stop !== index) onPick(level);
  }
  function finishDrag() {
    if (dragged === undefined) return;
    setDragged(undefined);
    pickStop(dragged);
  }
  function handleKeyDown(event: KeyboardEvent) {
    const step = STEPS[event.key];
    if (step === undefined) return;
    event.preventDefault();
    const from = index < 0 ? Math.floor(last / 2) : index;
    pickStop(Math.min(levels.length - 1, Math.max(0, from + step)));
  }
  return (
    <>
      <div className="mb-3 flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <p className="font-semibold">{effortLabel(levels[shown])}</p>
          <p className="truncate text-ink-secondary text-sm">{modelLabel}</p>
        </div>
        {onReset && (
          <IconButton
            icon={<RotateCcw />}
            label={translate("composer.effort.reset")}
            disabled={saving}
            onClick={() => {
              track.current?.focus(); // keeps focus in the slider, because the reset button is about to unmount
              onReset();
            }}
          />
        )}
      </div>
      <div
        ref={track}
        role="slider"
        tabIndex={0}
        aria-label={translate("composer.effort.title")}
        aria-valuemin={0}
        aria-valuemax={last}
        aria-valuenow={Math.max(0, shown)}
        aria-valuetext={effortLabel(levels[shown])}
        onKeyDown={handleKeyDown}
        onPointerDown={(event) => {
          if (event.button !== 0) return;
          event.currentTarget.setPointerCapture(event.pointerId);
          setDragged(stopAt(event));
        }}
        onPointerMove={(event) => dragged !== undefined && setDragged(stopAt(event))}
        onLostPointerCapture={finishDrag}
        className="relative h-8 cursor-pointer touch-none rounded-full bg-inset"
      >
        {shown >= 0 && (
          <span
            style={{ width: `calc(${stopOffset(shown / last)} + ${THUMB / 2 + MARGIN}px)` }}
            className={classNames(
              "absolute inset-y-0 left-0 rounded-full bg-accent-tint transition-[width]",
              durationClass,
            )}
          />
        )}
        {levels.map((level, stop) => (
          <span
            key={level}
            style={{ left: stopOffset(stop / last) }}
            className="absolute top-1/2 size-1 -translate-1/2 rounded-full bg-control"
          />
        ))}
        {shown >= 0 && (
          <span
            style={{ left: stopOffset(shown / last), width: THUMB, height: THUMB }}
            className={classNames(
              "absolute top-1/2 -translate-1/2 rounded-full bg-accent shadow-sm transition-[left,scale]",
              durationClass,
              dragged !== undefined && "scale-108",
            )}
          />
        )}
      </div>
      <div className="relative mt-1.5 h-5 text-sm">
        {levels.map((level, stop) => (
          <button
            key={level}
            type="button"
            onClick={() => pickStop(stop)}
            style={{ left: edgeOffset(stop, levels.length) ?? stopOffset(stop / last) }}
            className={classNames(
              "absolute whitespace-nowrap rounded-xs",
              stop > 0 && (stop === levels.length - 1 ? "-translate-x-full" : "-translate-x-1/2"),
              stop === shown ? "font-semibold" : "text-ink-secondary hover:text-ink",
            )}
          >
            {effortLabel(level)}
          </button>
        ))}
      </div>
    </>
  );
}

/** The CSS `left` of a stop at this fraction of the track, for any track width. */
function stopOffset(fraction: number): string {
  return `calc(${THUMB / 2 + MARGIN}px + (100% - ${THUMB + 2 * MARGIN}px) * ${fraction})`;
}

/** The offset that aligns the first or last label with its end of the track. Undefined for the labels in between. */
function edgeOffset(stop: number, count: number): string | undefined {
  if (stop === 0) return "0";
  return stop === count - 1 ? "100%" : undefined;
}
