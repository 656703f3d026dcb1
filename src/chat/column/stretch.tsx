import { type ReactNode, use, useEffect, useEffectEvent, useRef, useState } from "react";
import { NearnessContext } from "./nearness";

/** Who scrolls back and forth does not have it drawn each time. */
const LEFT_AFTER_MS = 1000;

/** What the person has opened, plays or works with. It would not be the same when drawn again. */
const ALIVE =
  'details[open], [aria-expanded="true"], [aria-pressed="true"], iframe, audio, video, textarea, input, :focus';

export interface StretchProps {
  /** How high it is about, in pixels, for one that begins out of view; without it, it is drawn at once. */
  readonly expectedHeight?: number;
  /** Something in it is about to be shown. */
  readonly isNeeded?: boolean;
  /** What appears in it has just happened. Anything else is only drawn again, and no screen reader tells of it. */
  readonly isLive?: boolean;
  readonly className?: string;
  readonly children: () => ReactNode;
}

/**
 * A part of a long column, a direct child of its content. Far out of view, empty space of its height stands for it, so that a column costs the same
 * however much of it has been seen. The reader's place holds whatever height it has when it comes back.
 */
export function Stretch({ expectedHeight, isNeeded = false, isLive = false, className, children }: StretchProps) {
  const element = useRef<HTMLDivElement>(null);
  /** The height that it leaves; nothing while it is drawn. */
  const [leftHeight, setLeftHeight] = useState(expectedHeight);
  if (isNeeded && leftHeight !== undefined) setLeftHeight(undefined);

  const leave = useEffectEvent(() => {
    const stretch = element.current;
    if (stretch && !isNeeded && !isAlive(stretch)) setLeftHeight(stretch.getBoundingClientRect().height);
  });
  const nearness = use(NearnessContext);
  useEffect(() => {
    if (!element.current || !nearness) return undefined;
    let leaving: ReturnType<typeof setTimeout> | undefined;
    const stopWatching = nearness.watch(element.current, (isNear) => {
      clearTimeout(leaving);
      if (isNear) setLeftHeight(undefined);
      else leaving = setTimeout(leave, LEFT_AFTER_MS);
    });
    return () => {
      stopWatching();
      clearTimeout(leaving);
    };
  }, [nearness]);
  return (
    <div ref={element} aria-live={isLive ? undefined : "off"} className={className} style={{ height: leftHeight }}>
      {leftHeight === undefined && children()}
    </div>
  );
}

function isAlive(element: HTMLElement): boolean {
  const selection = document.getSelection();
  const isMarked = selection !== null && !selection.isCollapsed && selection.containsNode(element, true);
  return isMarked || element.querySelector(ALIVE) !== null;
}
