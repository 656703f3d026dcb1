import { type FocusEvent, type PointerEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { LayerPortal } from "./layer";
import { usePlacement } from "./use-placement";

const TOOLTIP_DELAY_MS = 500;

/**
 * Briefly says what a control does or why it is disabled. It shows on hover and keyboard focus, never on touch, so its
 * text must also be in the control's accessible name or description.
 */
export function Tooltip({ text, children }: { readonly text: string; readonly children: ReactNode }) {
  const [control, setControl] = useState<Element | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const hide = () => {
    clearTimeout(timer.current);
    setControl(null);
  };
  const showAfterDelay = ({ pointerType, currentTarget }: PointerEvent) => {
    if (pointerType !== "mouse") return;
    const element = currentTarget.firstElementChild;
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setControl(element), TOOLTIP_DELAY_MS);
  };
  const showOnKeyboardFocus = ({ target, relatedTarget }: FocusEvent) => {
    // No `relatedTarget` means that focus is returning from a closed layer, which should not show the tooltip.
    if (relatedTarget && target.matches(":focus-visible")) setControl(target);
  };
  useEffect(() => () => clearTimeout(timer.current), []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only observes events of the control inside
    <span
      className="contents"
      onPointerEnter={showAfterDelay}
      onPointerLeave={hide}
      onPointerDown={hide}
      onKeyDown={hide}
      onFocus={showOnKeyboardFocus}
      onBlur={hide}
    >
      {children}
      {control && <TooltipPanel text={text} control={control} />}
    </span>
  );
}

function TooltipPanel({ text, control }: { readonly text: string; readonly control: Element }) {
  const panel = useRef<HTMLDivElement>(null);
  usePlacement(panel, () => control.getBoundingClientRect(), { side: "bottom", align: "center", gap: 6 });
  return (
    <LayerPortal>
      <div
        ref={panel}
        role="tooltip"
        className="pointer-events-none fixed top-0 left-0 z-60 max-w-64 rounded-sm bg-card px-2 py-1 text-sm shadow-md transition-opacity starting:opacity-0"
      >
        {text}
      </div>
    </LayerPortal>
  );
}
