import { X } from "lucide-react";
import { type PointerEvent, type ReactNode, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { isSheetDismissGesture, sheetDragOffset } from "@/lib/overlays/sheet-gesture";
import { IconButton } from "./button";
import { classNames } from "./class-names";
import { ModalLayer } from "./modal-layer";

export interface BottomSheetProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly title?: string;
  readonly children: ReactNode;
}

/** The phone's replacement for menus and dialogs. It closes when dragged down far or fast enough. */
export function BottomSheet({ open, ...sheetProps }: BottomSheetProps) {
  return open && <Sheet {...sheetProps} />;
}

function Sheet({ onClose, title, children }: Omit<BottomSheetProps, "open">) {
  const drag = useRef<{ readonly y: number; readonly time: number }>(null);
  const [offset, setOffset] = useState<number>();

  function startDrag(event: PointerEvent<HTMLElement>) {
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { y: event.clientY, time: event.timeStamp };
    setOffset(0);
  }
  function followFinger(event: PointerEvent) {
    if (drag.current) setOffset(sheetDragOffset(drag.current.y, event.clientY));
  }
  function endDrag(event: PointerEvent) {
    const start = drag.current;
    if (!start) return;
    drag.current = null;
    setOffset(undefined);
    if (isSheetDismissGesture(sheetDragOffset(start.y, event.clientY), event.timeStamp - start.time)) onClose();
  }

  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={title}
      onClose={onClose}
      backdropClassName="items-end duration-220!"
      className={classNames(
        "flex max-h-[calc(100dvh-3rem)] w-full flex-col rounded-t-[1.25rem] bg-card pb-[max(env(safe-area-inset-bottom),0.5rem)] shadow-lg",
        offset === undefined &&
          "transition-[opacity,translate] duration-sheet starting:translate-y-6 starting:opacity-0",
      )}
      style={{ translate: offset ? `0 ${offset}px` : undefined }}
    >
      <div
        data-sheet-grip=""
        className="flex flex-none touch-none justify-center pt-2 pb-1.5"
        onPointerDown={startDrag}
        onPointerMove={followFinger}
        onPointerUp={endDrag}
        onPointerCancel={endDrag}
      >
        <span className="h-1.25 w-9 rounded-full bg-control opacity-60" />
      </div>
      {title && (
        <header className="flex h-11 flex-none items-center gap-2 pr-3 pl-5">
          <h2 className="min-w-0 flex-1 truncate font-semibold text-xl">{title}</h2>
          <IconButton icon={<X className="size-5" />} label={translate("phone.close")} onClick={onClose} />
        </header>
      )}
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2">{children}</div>
    </ModalLayer>
  );
}
