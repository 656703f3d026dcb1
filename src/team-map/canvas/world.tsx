import type { ReactNode } from "react";
import { useObservable } from "@/lib/observable/observable";
import type { ObservableView } from "./use-canvas-view";

const GRID_SPACING = 24;

interface WorldProps {
  readonly view: ObservableView;
  readonly children: ReactNode;
}

/** The layer that pans and zooms. Its children do not render again when it moves. */
export function World({ view, children }: WorldProps) {
  const { x, y, scale } = useObservable(view);
  return (
    <>
      <div
        className="absolute inset-0 opacity-18"
        style={{
          backgroundImage: "radial-gradient(var(--color-ink-secondary) 1px, transparent 1px)",
          backgroundSize: `${GRID_SPACING * scale}px ${GRID_SPACING * scale}px`,
          backgroundPosition: `${x}px ${y}px`,
        }}
      />
      <div
        data-canvas-world
        className="absolute top-0 left-0 origin-top-left"
        style={{ transform: `translate(${x}px, ${y}px) scale(${scale})` }}
      >
        {children}
      </div>
    </>
  );
}
