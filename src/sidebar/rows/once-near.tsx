import { type ReactNode, useRef, useState } from "react";
import { useNearViewport } from "@/ui/use-near-viewport";

export interface OnceNearProps {
  /** Without it, the rows are drawn wherever they stand. What has been drawn stays. */
  readonly waits: boolean;
  readonly children: ReactNode;
}

/** Rows that are drawn only when their place comes near what is seen of the list. */
export function OnceNear({ waits, children }: OnceNearProps) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(place);
  const [isDrawn, setDrawn] = useState(!waits);
  if (!isDrawn && (isNear || !waits)) setDrawn(true);
  return isDrawn ? children : <div ref={place} className="h-control" />;
}
