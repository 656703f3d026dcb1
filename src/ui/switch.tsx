import type { ComponentProps } from "react";
import { BUSY_PROPS } from "./button";
import { classNames } from "./class-names";

export interface SwitchProps extends Omit<ComponentProps<"button">, "children"> {
  readonly checked: boolean;
  /** Ignores clicks while a change is being saved. Unlike `disabled`, it keeps keyboard focus. */
  readonly busy?: boolean;
}

/** A controlled toggle: the caller flips `checked` in `onClick`. */
export function Switch({ checked, busy = false, className, ...buttonProps }: SwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      className={classNames(
        "relative h-4.5 w-8 flex-none rounded-full transition-colors disabled:opacity-45 aria-busy:cursor-progress aria-busy:opacity-45",
        "before:absolute before:-inset-x-1.5 before:-inset-y-3.5", // enlarges the touch target beyond the visible switch
        checked ? "bg-accent" : "bg-control",
        className,
      )}
      {...buttonProps}
      {...(busy && BUSY_PROPS)}
    >
      <span
        className={classNames(
          "absolute top-0.5 left-0.5 size-3.5 rounded-full transition-[translate,background-color] duration-fold",
          checked ? "translate-x-3.5 bg-accent-ink" : "bg-card",
        )}
      />
    </button>
  );
}
