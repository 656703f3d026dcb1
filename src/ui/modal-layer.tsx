import { type ComponentProps, type RefObject, useRef } from "react";
import { classNames } from "./class-names";
import { LayerPortal, useLayer } from "./layer";

interface ModalLayerProps extends Omit<ComponentProps<"div">, "ref"> {
  readonly onClose: () => void;
  readonly focus?: (panel: HTMLElement) => HTMLElement | null | undefined;
  readonly returnFocusRef?: RefObject<HTMLElement | null>;
  /** Positions the panel within the backdrop. */
  readonly backdropClassName?: string;
}

/** A modal panel over a dimmed page. Give it a role and an accessible name. */
export function ModalLayer({
  onClose,
  focus,
  returnFocusRef,
  backdropClassName,
  className,
  ...panelProps
}: ModalLayerProps) {
  const backdrop = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  useLayer({ panel, backdrop, focus, returnFocusRef, onClose });
  return (
    <LayerPortal>
      <div
        ref={backdrop}
        className={classNames(
          "fixed inset-0 z-50 flex overscroll-contain bg-scrim transition-colors duration-fold starting:bg-transparent",
          backdropClassName,
        )}
      >
        <div ref={panel} tabIndex={-1} className={classNames("outline-none", className)} {...panelProps} />
      </div>
    </LayerPortal>
  );
}
