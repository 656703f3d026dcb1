import { type ComponentProps, type RefObject, useRef } from "react";
import { classNames } from "./class-names";
import { OverPage, useLayer } from "./layer";

interface ModalLayerProps extends Omit<ComponentProps<"div">, "ref"> {
  readonly onClose: () => void;
  readonly focus?: (panel: HTMLElement) => HTMLElement | null | undefined;
  readonly returnFocusRef?: RefObject<HTMLElement | null>;
  /** Where the panel stands on the backdrop. */
  readonly backdropClassName?: string;
}

/** A panel over a darkened page, which is out of reach meanwhile. Give it a role and a name. */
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
    <OverPage>
      <div
        ref={backdrop}
        className={classNames(
          "fixed inset-0 z-50 flex overscroll-contain bg-scrim transition-colors duration-fold starting:bg-transparent",
          backdropClassName,
        )}
      >
        <div ref={panel} tabIndex={-1} className={classNames("outline-none", className)} {...panelProps} />
      </div>
    </OverPage>
  );
}
