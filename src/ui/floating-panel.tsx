import { type ComponentProps, type RefObject, useRef } from "react";
import type { Beside, Box } from "@/lib/overlays/placement";
import { classNames } from "./class-names";
import { type LayerOptions, LayerPortal, useLayer } from "./layer";
import { usePlacement } from "./use-placement";

export interface FloatingPanelProps extends Omit<ComponentProps<"div">, "ref">, Pick<LayerOptions, "tab" | "focus"> {
  /** The element or point that the panel is positioned against. */
  readonly anchor: RefObject<HTMLElement | null> | Box;
  /** The control that toggles the panel, if it is not the anchor. */
  readonly opener?: RefObject<HTMLElement | null>;
  readonly beside: Beside;
  /** In pixels, or "anchor" to be at least as wide as the anchor. */
  readonly width?: number | "anchor";
  readonly onClose: () => void;
}

/**
 * A non-modal panel that stays inside the window and closes on an outside press. Give it a role and an accessible name.
 */
export function FloatingPanel({
  anchor,
  opener = "current" in anchor ? anchor : undefined,
  beside,
  width,
  tab,
  focus,
  onClose,
  className,
  style,
  ...panelProps
}: FloatingPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  usePlacement(panel, () => ("current" in anchor ? anchor.current?.getBoundingClientRect() : anchor), beside);
  useLayer({ panel, opener, tab, focus, onClose });

  return (
    <LayerPortal>
      <div
        ref={panel}
        tabIndex={-1}
        className={classNames(
          "fixed top-0 left-0 z-50 max-h-[calc(100dvh-1rem)] max-w-[calc(100vw-1rem)] overflow-y-auto overscroll-contain rounded-lg bg-card shadow-md outline-none",
          "transition-[opacity,translate] duration-fold starting:-translate-y-1 starting:opacity-0 data-[side=top]:starting:translate-y-1",
          className,
        )}
        style={{ ...(width === "anchor" ? { minWidth: "var(--anchor-width)" } : { width }), ...style }}
        {...panelProps}
      />
    </LayerPortal>
  );
}
