import { type KeyboardEventHandler, type ReactNode, type RefObject, useId, useRef, useState } from "react";
import { tabbableElements } from "@/lib/overlays/focus";
import type { Align, Side } from "@/lib/overlays/placement";
import { classNames } from "./class-names";
import { FloatingPanel } from "./floating-panel";

export interface PopoverProps {
  readonly open: boolean;
  readonly onClose: () => void;
  /** The popover's accessible name. */
  readonly label: string;
  readonly anchor: RefObject<HTMLElement | null>;
  readonly id?: string;
  readonly side?: Side;
  readonly align?: Align;
  readonly width?: number | "anchor";
  /** Set to false for a popover that opens on hover. */
  readonly takesFocus?: boolean;
  readonly className?: string;
  readonly onKeyDown?: KeyboardEventHandler;
  readonly children: ReactNode;
}

/** A panel anchored to a control, for content other than a menu: a slider, a card or a small form. */
export function Popover({
  open,
  side = "bottom",
  align = "start",
  takesFocus = true,
  className,
  label,
  ...panelProps
}: PopoverProps) {
  if (!open) return null;
  return (
    <FloatingPanel
      role="dialog"
      aria-label={label}
      beside={{ side, align, gap: 4 }}
      focus={takesFocus ? firstControl : "none"}
      className={classNames("p-3", className)}
      {...panelProps}
    />
  );
}

function firstControl(panel: HTMLElement): HTMLElement | undefined {
  return tabbableElements(panel)[0];
}

/**
 * The open state and props that connect a trigger to its popover:
 *
 *     const more = usePopover();
 *     <IconButton label="More" icon={<Ellipsis />} {...more.trigger} />
 *     <PopoverMenu label="Actions" {...more.popover}>…</PopoverMenu>
 */
export function usePopover<Trigger extends HTMLElement = HTMLButtonElement>(kind: "menu" | "dialog" = "menu") {
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<Trigger>(null);
  const id = useId();
  const close = () => setOpen(false);
  return {
    isOpen,
    close,
    trigger: {
      ref: anchor,
      onClick: () => setOpen((wasOpen) => !wasOpen),
      "aria-haspopup": kind,
      "aria-expanded": isOpen,
      "aria-controls": isOpen ? id : undefined,
    },
    popover: { id, open: isOpen, onClose: close, anchor },
  } as const;
}
