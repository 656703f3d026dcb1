import { classNames } from "@/ui/class-names";

export interface EffortBarsProps {
  /** Index of the selected level, lowest first; -1 if none is selected. */
  readonly index: number;
  readonly count: number;
}

const BARS = [0, 1, 2, 3];

/** Shows the selected effort level on a scale of four bars. */
export function EffortBars({ index, count }: EffortBarsProps) {
  const filled = index < 0 ? 0 : Math.max(1, Math.round(((index + 1) / count) * BARS.length));
  const isHighest = count > 1 && index === count - 1;
  // If no bar is filled, faint bars would look like a disabled button.
  const empty = filled > 0 ? "opacity-35" : "opacity-75";
  return (
    <span aria-hidden="true" className="flex h-3.5 items-end gap-0.5">
      {BARS.map((bar) => (
        <span
          key={bar}
          style={{ height: bar < filled ? 5 + 3 * bar : 4 + 2 * bar }}
          className={classNames("w-0.75 rounded-[1px]", isHighest ? "bg-ink" : "bg-current", bar >= filled && empty)}
        />
      ))}
    </span>
  );
}
