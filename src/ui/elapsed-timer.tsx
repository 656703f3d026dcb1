import { useEffect, useRef } from "react";
import { formatDuration } from "@/lib/time/duration";
import { classNames } from "./class-names";

export interface ElapsedTimerProps {
  /** The start time in milliseconds since the epoch. */
  readonly since: number;
  readonly format?: (milliseconds: number) => string;
  readonly className?: string;
}

/** A ticking elapsed time. It updates the DOM directly to avoid re-rendering every second. */
export function ElapsedTimer({ since, format = formatDuration, className }: ElapsedTimerProps) {
  const text = useRef<HTMLSpanElement>(null);
  useEffect(() => {
    const writeElapsedTime = () => {
      if (text.current) text.current.textContent = format(Date.now() - since);
    };
    writeElapsedTime();
    const timer = setInterval(writeElapsedTime, 1000);
    return () => clearInterval(timer);
  }, [since, format]);
  return <span ref={text} role="timer" aria-live="off" className={classNames("fact tabular-nums", className)} />;
}
