import { type ReactNode, use, useEffect, useEffectEvent, useRef, useState } from "react";
import { ProximityContext } from "./proximity";

/** The delay before a far block unmounts, so that scrolling back and forth does not re-render it each time. */
const UNMOUNT_DELAY_MS = 1000;

/** Matches open, playing or focused content, whose state would be lost by unmounting. */
const STATEFUL_CONTENT =
  '[data-playing], details[open], [aria-expanded="true"], [aria-pressed="true"], iframe, audio, video, textarea, input, :focus';

export interface VirtualBlockProps {
  /** The estimated height in pixels of a block that starts off screen. If omitted, the block renders immediately. */
  readonly expectedHeight?: number;
  /** Forces rendering, because something inside is about to be scrolled to. */
  readonly isNeeded?: boolean;
  /** Whether screen readers announce content added to it. Off for old content that is merely remounted. */
  readonly isLive?: boolean;
  readonly className?: string;
  readonly children: () => ReactNode;
}

/**
 * A virtualised section of the column; it must be a direct child of the column's content. Far from the viewport it
 * becomes an empty placeholder of the same height, so that rendering cost does not grow with the thread. Scroll
 * anchoring absorbs any difference in height when it remounts.
 */
export function VirtualBlock({
  expectedHeight,
  isNeeded = false,
  isLive = false,
  className,
  children,
}: VirtualBlockProps) {
  const element = useRef<HTMLDivElement>(null);
  /** The placeholder's height; undefined while the children are rendered. */
  const [placeholderHeight, setPlaceholderHeight] = useState(expectedHeight);
  if (isNeeded && placeholderHeight !== undefined) setPlaceholderHeight(undefined);

  const unmount = useEffectEvent(() => {
    const block = element.current;
    if (block && !isNeeded && !block.querySelector(STATEFUL_CONTENT))
      setPlaceholderHeight(block.getBoundingClientRect().height);
  });
  const proximity = use(ProximityContext);
  useEffect(() => {
    if (!element.current || !proximity) return undefined;
    let unmountTimer: ReturnType<typeof setTimeout> | undefined;
    const stopWatching = proximity.watch(element.current, (isNear) => {
      clearTimeout(unmountTimer);
      if (isNear) setPlaceholderHeight(undefined);
      else unmountTimer = setTimeout(unmount, UNMOUNT_DELAY_MS);
    });
    return () => {
      stopWatching();
      clearTimeout(unmountTimer);
    };
  }, [proximity]);
  return (
    <div
      ref={element}
      aria-live={isLive ? undefined : "off"}
      className={className}
      style={{ height: placeholderHeight }}
    >
      {placeholderHeight === undefined && children()}
    </div>
  );
}
