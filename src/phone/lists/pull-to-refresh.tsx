import { RefreshCw } from "lucide-react";
import { type ReactNode, type UIEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { haptic } from "@/lib/phone/haptic";
import { refreshBots } from "@/store/refresh-bots";
import { classNames } from "@/ui/class-names";
import { useResultsFromTop } from "@/ui/use-results-from-top";
import { followPulls } from "./follow-pulls";
import { pullDistance, pullProgress } from "./pull";

const REFRESHING_PX = 44;

export interface PullToRefreshProps {
  /** The search whose results the list shows, if its search field does not scroll with it. */
  readonly query?: string;
  readonly onScroll?: (event: UIEvent<HTMLElement>) => void;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A scrolling list. Pulling it down at its top reloads all bots and rooms. */
export function PullToRefresh({ query = "", onScroll, className, children }: PullToRefreshProps) {
  const area = useRef<HTMLDivElement>(null);
  useResultsFromTop(area, query);
  const indicator = useRef<HTMLDivElement>(null);
  const icon = useRef<SVGSVGElement>(null);
  const [isRefreshing, setRefreshing] = useState(false);
  const travel = useRef(0);

  // Moves the list directly: rendering on each move would cost more the longer the list is.
  const showPull = useEffectEvent((next: number) => {
    if (pullProgress(next) === 1 && pullProgress(travel.current) < 1) haptic("light");
    travel.current = next;
    const isPulled = next > 0;
    const distance = pullDistance(next);
    Object.assign(area.current?.style ?? {}, {
      transition: isPulled ? "none" : "",
      translate: isPulled ? `0 ${distance}px` : "",
    });
    Object.assign(indicator.current?.style ?? {}, {
      transition: isPulled ? "none" : "",
      height: isPulled ? `${distance}px` : "",
      opacity: isPulled ? String(pullProgress(next)) : "",
    });
    if (icon.current) icon.current.style.rotate = `${pullProgress(next) * 270}deg`;
  });
  const refresh = useEffectEvent(async (pulled: number) => {
    if (pullProgress(pulled) < 1 || isRefreshing) return;
    haptic("medium");
    setRefreshing(true);
    await refreshBots();
    setRefreshing(false);
  });
  useEffect(() => {
    if (!area.current || isRefreshing) return undefined;
    return followPulls(area.current, {
      onPull: (next) => showPull(next),
      onRelease: (pulled) => void refresh(pulled),
    });
  }, [isRefreshing]);

  return (
    <div className="relative flex min-h-0 flex-1 flex-col overflow-hidden">
      <div
        ref={indicator}
        aria-hidden="true"
        className="absolute inset-x-0 top-0 grid h-0 place-items-center overflow-hidden text-ink-secondary opacity-0 transition-[height,opacity] duration-fold"
        style={isRefreshing ? { height: REFRESHING_PX, opacity: 1 } : undefined}
      >
        <RefreshCw ref={icon} className={classNames("size-4.5!", isRefreshing && "animate-spin")} />
      </div>
      <div
        ref={area}
        className={classNames(
          "min-h-0 flex-1 touch-pan-y overflow-y-auto overscroll-contain transition-[translate] duration-fold",
          className,
        )}
        style={isRefreshing ? { translate: `0 ${REFRESHING_PX}px` } : undefined}
        aria-busy={isRefreshing || undefined}
        onScroll={onScroll}
      >
        {children}
      </div>
    </div>
  );
}
