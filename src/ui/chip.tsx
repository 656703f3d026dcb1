import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./class-names";

export interface ChipProps extends ComponentProps<"button"> {
  /** An icon of 14 px (`size-3.5`). */
  readonly icon?: ReactNode;
  /** Adds a border, for a chip that stands alone, such as a status or suggestion. */
  readonly outlined?: boolean;
}

/** A small inline label. It renders as a button if it has `onClick`. */
export function Chip({ icon, outlined = false, className, children, ...buttonProps }: ChipProps) {
  const look = classNames(
    "inline-flex h-chip max-w-full items-center gap-1.25 whitespace-nowrap text-ink-secondary text-sm",
    outlined ? "rounded-full border px-2.5" : "rounded-sm px-1.75",
    className,
  );
  if (!buttonProps.onClick) {
    return (
      <span className={look}>
        {icon}
        {children}
      </span>
    );
  }
  return (
    <button
      type="button"
      className={classNames(
        look,
        "transition-colors aria-expanded:bg-raised enabled:active:bg-raised-hover enabled:hover:bg-raised enabled:hover:text-ink disabled:opacity-45",
      )}
      {...buttonProps}
    >
      {icon}
      {children}
    </button>
  );
}
