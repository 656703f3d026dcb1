import type { ComponentProps, MouseEvent, ReactNode } from "react";
import { classNames } from "./class-names";
import { Spinner } from "./spinner";
import { Tooltip } from "./tooltip";

/** Raised unless it is the one next step (accent), cannot be undone (danger) or stands aside (plain). */
export type ButtonVariant = "plain" | "raised" | "accent" | "danger";

const VARIANTS: Readonly<Record<ButtonVariant, string>> = {
  plain:
    "text-ink-secondary aria-expanded:bg-raised aria-expanded:text-ink enabled:hover:bg-raised enabled:hover:text-ink enabled:active:bg-raised-hover",
  raised:
    "bg-raised enabled:hover:bg-raised-hover enabled:active:bg-[color-mix(in_oklab,var(--color-raised-hover)_90%,var(--color-ink))]",
  accent: "bg-accent text-accent-ink enabled:hover:brightness-108 enabled:active:brightness-92",
  danger: "bg-danger text-danger-ink enabled:hover:brightness-108 enabled:active:brightness-92",
};

/** A disabled button would lose the focus, and with it the place of whoever uses the keyboard. */
const BUSY = {
  "aria-busy": true,
  "aria-disabled": true,
  onClick: (event: MouseEvent) => event.preventDefault(),
};

export interface ButtonProps extends ComponentProps<"button"> {
  readonly variant?: ButtonVariant;
  /** "large" stands in dialogs and beside fields. */
  readonly size?: "medium" | "large";
  readonly icon?: ReactNode;
  /** What it started still runs: it turns, and cannot be pressed again. */
  readonly busy?: boolean;
}

export function Button({
  variant = "raised",
  size = "medium",
  icon,
  busy = false,
  className,
  children,
  ...buttonProps
}: ButtonProps) {
  return (
    <button
      type="button"
      className={classNames(
        "inline-flex h-fit max-w-full flex-none items-center justify-center gap-1.5 rounded-md py-1 font-medium transition-colors disabled:opacity-45 aria-busy:opacity-45",
        size === "large" ? "min-h-button px-3.5" : "min-h-control px-2.5",
        VARIANTS[variant],
        className,
      )}
      {...buttonProps}
      {...(busy && BUSY)}
    >
      {busy ? <Spinner className="text-current" /> : icon}
      {children}
    </button>
  );
}

export interface IconButtonProps extends Omit<ComponentProps<"button">, "children"> {
  readonly icon: ReactNode;
  /** Its accessible name, and its tooltip unless `hint` says more. */
  readonly label: string;
  /** The tooltip: what it does, with its shortcut, or why it cannot be pressed. */
  readonly hint?: string;
  readonly variant?: ButtonVariant;
  readonly size?: "medium" | "large";
  readonly busy?: boolean;
  /** For a button that switches something on and off. */
  readonly pressed?: boolean;
}

export function IconButton({
  icon,
  label,
  hint,
  variant = "plain",
  size = "medium",
  busy = false,
  pressed,
  className,
  ...buttonProps
}: IconButtonProps) {
  return (
    <Tooltip text={hint ?? label}>
      <button
        type="button"
        aria-label={label}
        aria-description={hint}
        aria-pressed={pressed}
        className={classNames(
          "relative grid flex-none place-items-center rounded-sm transition-colors disabled:opacity-45 aria-busy:opacity-45",
          size === "large" ? "size-button" : "size-control",
          VARIANTS[variant],
          pressed && variant === "plain" && "bg-raised text-ink",
          className,
        )}
        {...buttonProps}
        {...(busy && BUSY)}
      >
        {busy ? <Spinner /> : icon}
      </button>
    </Tooltip>
  );
}
