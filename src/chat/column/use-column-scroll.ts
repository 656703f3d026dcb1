import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { listenForColumnKeys } from "./column-keys";
import { createProximityTracker, type ProximityTracker } from "./proximity";
import { type ScrollAnchor, type ScrollState, startScrollAnchor } from "./scroll-anchor";

export interface ColumnScroll extends ScrollState {
  /** The scroll container; `content` is its only child. */
  readonly column: RefObject<HTMLDivElement | null>;
  readonly content: RefObject<HTMLDivElement | null>;
  /** Set while the column is mounted. */
  readonly anchor: RefObject<ScrollAnchor | null>;
  /** Provide this to the column's `VirtualBlock`s. */
  readonly proximity: ProximityTracker;
}

/** Sets up a column's scroll anchoring, virtualisation and key handling for the lifetime of the component. */
export function useColumnScroll(): ColumnScroll {
  const column = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const anchor = useRef<ScrollAnchor>(null);
  const [state, setState] = useState<ScrollState>({ isFollowing: true, isFar: false });
  const [proximity] = useState(createProximityTracker);
  useLayoutEffect(() => {
    if (!column.current || !content.current) return undefined;
    const started = startScrollAnchor(column.current, content.current, setState);
    const stopProximity = proximity.start(column.current, content.current); // after anchoring: it needs the restored position
    const stopKeys = listenForColumnKeys(column.current);
    anchor.current = started;
    return () => {
      anchor.current = null;
      started.dispose();
      stopProximity();
      stopKeys();
    };
  }, [proximity]);
  return { ...state, column, content, anchor, proximity };
}
