import type { KeyboardEvent, PointerEvent, ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { clockDuration } from "@/lib/time/duration";

const KEY_STEP_S = 2;

export interface SeekBarProps {
  /** In seconds. */
  readonly position: number;
  readonly duration: number;
  readonly onSeek: (position: number) => void;
  readonly className?: string;
  readonly children: ReactNode;
}

/** The seek slider of the audio and video players, operated by pointer or arrow keys. */
export function SeekBar({ position, duration, onSeek, className, children }: SeekBarProps) {
  const seekToPointer = ({ currentTarget, clientX, button }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    if (button === 0 && duration > 0) onSeek(Math.min(1, Math.max(0, (clientX - left) / width)) * duration);
  };
  const seekByKey = (event: KeyboardEvent) => {
    const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (direction === undefined) return;
    event.preventDefault();
    onSeek(Math.min(duration, Math.max(0, position + direction * KEY_STEP_S)));
  };
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={translate("voice.position")}
      aria-valuemin={0}
      aria-valuemax={Math.round(duration)}
      aria-valuenow={Math.round(position)}
      aria-valuetext={clockDuration(Math.round(position) * 1000)}
      onPointerDown={seekToPointer}
      onKeyDown={seekByKey}
      className={className}
    >
      {children}
    </div>
  );
}
