import { type KeyboardEvent, type PointerEvent, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { PANEL_MIN_WIDTH, storePanelWidth } from "./panel-width";

const PANEL_KEY_STEP = 40;
const KEY_STEPS: Readonly<Record<string, number>> = { ArrowLeft: PANEL_KEY_STEP, ArrowRight: -PANEL_KEY_STEP };

interface ResizeHandleProps {
  readonly width: number;
  readonly maxWidth: number;
  readonly onResize: (width: number) => void;
}

/** The draggable left edge of the docked panel. It stores the width once per drag or key press. */
export function ResizeHandle({ width, maxWidth, onResize }: ResizeHandleProps) {
  /** Set during a drag. `origin` is the pointer position at which the width would be zero. */
  const drag = useRef<{ readonly origin: number; width: number }>(undefined);

  function resize(wanted: number): number {
    const next = Math.min(maxWidth, Math.max(PANEL_MIN_WIDTH, Math.round(wanted)));
    onResize(next);
    return next;
  }
  function startDrag(event: PointerEvent) {
    if (event.button !== 0) return;
    event.preventDefault(); // Otherwise the drag selects text.
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { origin: event.clientX + width, width };
  }
  function continueDrag({ clientX }: PointerEvent) {
    if (drag.current) drag.current.width = resize(drag.current.origin - clientX);
  }
  function endDrag() {
    if (drag.current) storePanelWidth(drag.current.width);
    drag.current = undefined;
  }
  function handleKeyDown(event: KeyboardEvent) {
    const step = KEY_STEPS[event.key];
    if (!step || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    storePanelWidth(resize(width + step));
  }

  return (
    <hr
      tabIndex={0}
      aria-label={translate("computer.resizeAria")}
      aria-orientation="vertical"
      aria-valuemin={PANEL_MIN_WIDTH}
      aria-valuemax={maxWidth}
      aria-valuenow={width}
      className="absolute inset-y-0 -left-0.75 z-10 h-full w-1.5 cursor-col-resize touch-none border-0 -outline-offset-2 transition-colors hover:bg-accent-tint active:bg-accent"
      onPointerDown={startDrag}
      onPointerMove={continueDrag}
      onLostPointerCapture={endDrag}
      onKeyDown={handleKeyDown}
    />
  );
}
