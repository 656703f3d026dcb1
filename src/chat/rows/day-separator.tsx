import { dayLabel, formatClockTime } from "@/lib/time/clock-time";

export function DaySeparator({ time }: { readonly time: number }) {
  return (
    <p className="w-full text-center text-ink-secondary text-xs">
      {dayLabel(time)} {formatClockTime(time)}
    </p>
  );
}
