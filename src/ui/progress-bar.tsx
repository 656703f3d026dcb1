import { classNames } from "./class-names";

const FILLS = { accent: "bg-accent", warning: "bg-warning", danger: "bg-danger" } as const;

export interface ProgressBarProps {
  readonly label: string;
  /** Progress from 0 to 100; other values are clamped. Undefined while the total is unknown. */
  readonly percent: number | undefined;
  readonly tone?: keyof typeof FILLS;
  readonly className?: string;
}

export function ProgressBar({ label, percent, tone = "accent", className }: ProgressBarProps) {
  const filled = percent === undefined ? undefined : Math.min(100, Math.max(0, percent));
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuenow={filled}
      className={classNames("h-1 overflow-hidden rounded-full bg-raised", className)}
    >
      <div
        className={classNames("h-full transition-[width]", FILLS[tone], filled === undefined && "animate-breathe")}
        style={{ width: `${filled ?? 25}%` }}
      />
    </div>
  );
}
