import { X } from "lucide-react";
import { type FocusEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { translate } from "@/lib/language/translate";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { IconButton } from "./button";

export interface NoticeProps {
  /** What happened, in a few words. */
  readonly children: ReactNode;
  /** A plain button, such as Undo or Open. */
  readonly action?: ReactNode;
  readonly onClose: () => void;
  /** The time until it closes. The timer is suspended while the notice is hovered or focused. */
  readonly durationMs?: number;
}

/** A toast that confirms an action. It appears above the composer and closes automatically. */
export function Notice({ children, action, onClose, durationMs = 6000 }: NoticeProps) {
  const [isHeld, setHeld] = useState(false);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isHeld) return undefined;
    const timer = setTimeout(() => close(), durationMs);
    return () => clearTimeout(timer);
  }, [isHeld, durationMs]);

  const cameFrom = useRef<HTMLElement>(null);
  function takeFocus({ currentTarget, relatedTarget }: FocusEvent) {
    setHeld(true);
    if (relatedTarget instanceof HTMLElement && !currentTarget.contains(relatedTarget))
      cameFrom.current = relatedTarget;
  }
  useEffect(
    () => () => {
      if (isFocusLost()) focusFirstOf([cameFrom.current]);
    },
    [],
  );

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: the handlers only suspend the timer
    <div
      className="pointer-events-auto flex min-h-11 max-w-full items-center gap-2.5 rounded-lg bg-card py-1.5 pr-2 pl-3.5 shadow-md transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0"
      onPointerEnter={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onFocus={takeFocus}
      onBlur={() => setHeld(false)}
    >
      <span className="min-w-0 flex-1">{children}</span>
      {action && <span className="flex-none [--color-ink-secondary:var(--color-accent-text)]">{action}</span>}
      <IconButton icon={<X />} label={translate("common.close")} onClick={onClose} />
    </div>,
    noticeRegion(),
  );
}

/** The live region shared by all notices, created on first use. */
function noticeRegion(): HTMLElement {
  const known = document.getElementById("notices");
  if (known) return known;
  const region = document.createElement("div");
  region.id = "notices";
  region.setAttribute("role", "status");
  region.className =
    "pointer-events-none fixed inset-x-4 bottom-[calc(env(safe-area-inset-bottom)+6rem)] z-60 flex flex-col items-center gap-2";
  document.body.append(region);
  return region;
}
