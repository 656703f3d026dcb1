import type { KeyboardEvent, PointerEvent } from "react";
import { translate } from "@/lib/language/translate";
import { followPointer } from "@/lib/pointer/follow-pointer";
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
  function resizePanel(wanted: number): number {
    const next = Math.min(maxWidth, Math.max(PANEL_MIN_WIDTH, Math.round(wanted)));
    onResize(next);
    return next;
  }
  function startDrag(press: PointerEvent) {
    if (press.button !== 0) return;
    press.preventDefault(); // Otherwise the drag selects text.
    let dragged = width;
    followPointer(press.pointerId, {
      onMove({ clientX }) {
        dragged = resizePanel(width + press.clientX - clientX);
      },
      onEnd: () => storePanelWidth(dragged),
    });
    press.currentTarget.setPointerCapture(press.pointerId);
  }
  function handleKeyDown(event: KeyboardEvent) {
    const step = KEY_STEPS[event.key];
    if (!step || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    storePanelWidth(resizePanel(width + step));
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
      onKeyDown={handleKeyDown}
    />
  );
}
