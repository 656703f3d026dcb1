import type { ReactNode } from "react";
import { classNames } from "./class-names";
import type { Tone } from "./tone";

const TINTED: Readonly<Record<Tone, string>> = {
  accent: "bg-accent-tint text-accent-text phone:bg-accent phone:text-accent-ink",
  warning: "bg-warning-tint text-warning phone:bg-warning phone:text-panel",
  danger: "bg-danger-tint text-danger phone:bg-danger phone:text-danger-ink",
  success: "bg-success-tint text-success phone:bg-success phone:text-success-ink",
};

const SOLID: Readonly<Record<Tone, string>> = {
  accent: "bg-accent text-accent-ink",
  warning: "bg-warning text-panel",
  danger: "bg-danger text-danger-ink",
  success: "bg-success text-success-ink",
};

export interface BadgeProps {
  readonly tone?: Tone;
  /** Fills the badge with its full colour, for one that overlaps an icon. On the phone all badges are solid. */
  readonly solid?: boolean;
  /** The text for screen readers, such as "3 unread". */
  readonly label?: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** A count of items that need attention. */
export function Badge({ tone = "accent", solid = false, label, className, children }: BadgeProps) {
  return (
    <span
      className={classNames(
        "inline-grid h-4 min-w-4 flex-none place-items-center rounded-full px-1 font-mono font-semibold text-2xs leading-none tracking-tight",
        "phone:h-5 phone:min-w-5 phone:px-1.5",
        solid ? SOLID[tone] : TINTED[tone],
        className,
      )}
    >
      {label && <span className="sr-only">{label}</span>}
      <span aria-hidden={label ? true : undefined}>{children}</span>
    </span>
  );
}

/** A keyboard key or combination, such as "Ctrl K". */
export function KeyCap({ children }: { readonly children: ReactNode }) {
  return (
    <kbd className="inline-grid h-4.5 flex-none place-items-center rounded-xs bg-raised px-1.25 font-mono text-2xs text-ink-secondary leading-none">
      {children}
    </kbd>
  );
}
