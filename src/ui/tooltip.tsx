import { type FocusEvent, type PointerEvent, type ReactNode, useEffect, useRef, useState } from "react";
import { OverPage } from "./layer";
import { usePlacement } from "./use-placement";

/** How long the pointer rests on a control before its tooltip shows. */
const TOOLTIP_DELAY_MS = 500;

/**
 * Says in a few words what a control does, or why it cannot be used. It shows under a resting pointer and on keyboard
 * focus, never on touch. What it says must also be part of the control's name or description.
 */
export function Tooltip({ text, children }: { readonly text: string; readonly children: ReactNode }) {
  const [control, setControl] = useState<Element | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const hide = () => {
    clearTimeout(timer.current);
    setControl(null);
  };
  const awaitRest = ({ pointerType, currentTarget }: PointerEvent) => {
    if (pointerType !== "mouse") return;
    const element = currentTarget.firstElementChild;
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setControl(element), TOOLTIP_DELAY_MS);
  };
  const showOnKeyboardFocus = ({ target, relatedTarget }: FocusEvent) => {
    // Focus that comes from nowhere returns from a closed layer: the person knows the control.
    if (relatedTarget && target.matches(":focus-visible")) setControl(target);
  };
  useEffect(() => () => clearTimeout(timer.current), []);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only watches the control inside
    <span
      className="contents"
      onPointerEnter={awaitRest}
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
    <OverPage>
      <div
        ref={panel}
        role="tooltip"
        className="pointer-events-none fixed top-0 left-0 z-60 max-w-64 rounded-sm bg-card px-2 py-1 text-sm shadow-md transition-opacity starting:opacity-0"
      >
        {text}
      </div>
    </OverPage>
  );
}
