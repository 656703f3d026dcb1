import { type ReactNode, useRef, useState } from "react";
import { useNearViewport } from "@/ui/use-near-viewport";

export interface LazyMountProps {
  /** When false, the children mount immediately. Once mounted, they stay mounted. */
  readonly isLazy: boolean;
  readonly children: ReactNode;
}

/** Defers mounting its children until their placeholder is near the viewport. */
export function LazyMount({ isLazy, children }: LazyMountProps) {
  const placeholder = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(placeholder);
  const [isMounted, setMounted] = useState(!isLazy);
  if (!isMounted && (isNear || !isLazy)) setMounted(true);
  return isMounted ? children : <div ref={placeholder} className="h-control" />;
}
