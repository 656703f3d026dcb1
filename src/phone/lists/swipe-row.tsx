import { type MouseEvent, type ReactNode, useCallback, useEffect, useEffectEvent, useRef, useState } from "react";
import { haptic } from "@/lib/phone/haptic";
import { classNames } from "@/ui/class-names";
import { followRowSwipes } from "./follow-row-swipes";

const ACTIONS_WIDTH = 148;

/** Closes the open row. Only one row at a time reveals its actions. */
let closeOpenRow: (() => void) | undefined;

export interface SwipeRowProps {
  /** `SwipeActionButton`s. */
  readonly actions: ReactNode;
  readonly children: ReactNode;
}

/** A row that reveals its actions when swiped to the left. Opening one closes the other. */
export function SwipeRow({ actions, children }: SwipeRowProps) {
  const [isOpen, setOpen] = useState(false);
  const row = useRef<HTMLDivElement>(null);
  const revealed = useRef<HTMLDivElement>(null);
  const close = useCallback(() => setOpen(false), []);
  useEffect(
    () => () => {
      if (closeOpenRow === close) closeOpenRow = undefined;
    },
    [close],
  );

  const settleRow = useEffectEvent((opens: boolean) => {
    if (opens !== isOpen) haptic("light");
    if (closeOpenRow !== close) closeOpenRow?.();
    closeOpenRow = opens ? close : undefined;
    setOpen(opens);
  });
  const readOpen = useEffectEvent(() => isOpen);
  useEffect(() => {
    const [content, behind] = [row.current, revealed.current];
    if (!content || !behind) return undefined;
    return followRowSwipes(content, {
      width: ACTIONS_WIDTH,
      isOpen: () => readOpen(),
      onMove(offset) {
        behind.style.visibility = offset === undefined ? "" : "visible";
        content.style.transition = offset === undefined ? "" : "none";
        content.style.translate = offset === undefined ? "" : `${offset}px`;
      },
      onSettle: (opens) => settleRow(opens),
    });
  }, []);

  /** A tap on an open row, or on one of its actions, closes it. */
  function closeRow() {
    if (closeOpenRow === close) closeOpenRow = undefined;
    close();
  }
  function closeInsteadOfClick(event: MouseEvent) {
    if (!isOpen) return;
    event.preventDefault();
    event.stopPropagation();
    closeRow();
  }
  return (
    <div className="relative overflow-hidden">
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: follows the clicks of the buttons inside */}
      <div
        ref={revealed}
        inert={!isOpen}
        className={classNames(
          "absolute inset-y-0 right-0 flex transition-[visibility] duration-fold",
          !isOpen && "invisible",
        )}
        style={{ width: ACTIONS_WIDTH }}
        onClick={closeRow}
      >
        {actions}
      </div>
      <div
        ref={row}
        className={classNames(
          "relative touch-pan-y bg-app transition-[translate] duration-fold",
          isOpen && "-translate-x-37",
        )}
        onClickCapture={closeInsteadOfClick}
      >
        {children}
      </div>
    </div>
  );
}

export interface SwipeActionButtonProps {
  readonly label: string;
  readonly icon: ReactNode;
  readonly tone?: "neutral" | "danger";
  readonly onClick: () => void;
}

export function SwipeActionButton({ label, icon, tone = "neutral", onClick }: SwipeActionButtonProps) {
  return (
    <button
      type="button"
      className={classNames(
        "-outline-offset-2 flex min-w-0 flex-1 flex-col items-center justify-center gap-1 px-1 text-center text-xs",
        tone === "danger" ? "bg-danger text-danger-ink" : "bg-accent text-accent-ink",
      )}
      onClick={onClick}
    >
      {icon}
      {label}
    </button>
  );
}
