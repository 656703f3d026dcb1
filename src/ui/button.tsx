import type { ComponentProps, MouseEvent, ReactNode } from "react";
import { classNames } from "./class-names";
import { Spinner } from "./spinner";
import { Tooltip } from "./tooltip";

/**
 * Use "accent" for the primary action, "danger" for an irreversible one, "plain" for a minor one, otherwise "raised".
 */
export type ButtonVariant = "plain" | "raised" | "accent" | "danger";

const VARIANTS: Readonly<Record<ButtonVariant, string>> = {
  plain:
    "text-ink-secondary aria-expanded:bg-raised aria-expanded:text-ink enabled:hover:bg-raised enabled:hover:text-ink enabled:active:bg-raised-hover",
  raised:
    "bg-raised enabled:hover:bg-raised-hover enabled:active:bg-[color-mix(in_oklab,var(--color-raised-hover)_90%,var(--color-ink))]",
  // A disabled button gets its own colours, because text on the dimmed accent would be unreadable.
  accent:
    "bg-accent text-accent-ink disabled:bg-raised disabled:text-ink-secondary disabled:opacity-100! enabled:hover:brightness-108 enabled:active:brightness-92",
  danger: "bg-danger text-danger-ink enabled:hover:brightness-108 enabled:active:brightness-92",
};

/** Uses `aria-disabled`, because a `disabled` button would lose keyboard focus. */
export const BUSY_PROPS = {
  "aria-busy": true,
  "aria-disabled": true,
  onClick: (event: MouseEvent) => event.preventDefault(),
};

export interface ButtonProps extends ComponentProps<"button"> {
  readonly variant?: ButtonVariant;
  /** Use "large" in dialogs and beside fields. */
  readonly size?: "medium" | "large";
  readonly icon?: ReactNode;
  /** Shows a spinner and ignores clicks. */
  readonly busy?: boolean;
}

export function Button({ variant, size, icon, busy = false, className, children, ...buttonProps }: ButtonProps) {
  return (
    <button
      type="button"
      className={buttonClassName({ variant, size, className })}
      {...buttonProps}
      {...(busy && BUSY_PROPS)}
    >
      {busy ? <Spinner className="text-current" /> : icon}
      {children}
    </button>
  );
}

export interface ButtonLinkProps extends Pick<ButtonProps, "variant" | "size" | "icon" | "className" | "children"> {
  readonly href: string;
}

/** A link that looks like a button. It opens a new tab that has no access to this page. */
export function ButtonLink({ variant, size, icon, className, children, href }: ButtonLinkProps) {
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      className={classNames("hover:brightness-108 active:brightness-92", buttonClassName({ variant, size, className }))}
    >
      {icon}
      {children}
    </a>
  );
}

function buttonClassName({ variant = "raised", size = "medium", className }: Partial<ButtonProps>): string {
  return classNames(
    "inline-flex h-fit max-w-full flex-none items-center justify-center gap-1.5 rounded-md py-1 font-medium transition-colors disabled:opacity-60 aria-busy:opacity-60",
    size === "large" ? "min-h-button px-3.5" : "min-h-control px-2.5",
    VARIANTS[variant],
    className,
  );
}

export interface IconButtonProps extends Omit<ComponentProps<"button">, "children"> {
  readonly icon: ReactNode;
  /** The accessible name, and the tooltip unless `hint` is set. */
  readonly label: string;
  /** The tooltip: the action with its shortcut, or why the button is disabled. */
  readonly hint?: string;
  readonly variant?: ButtonVariant;
  readonly size?: "medium" | "large";
  readonly busy?: boolean;
  /** The state of a toggle button. */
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
        {...(busy && BUSY_PROPS)}
      >
        {busy ? <Spinner /> : icon}
      </button>
    </Tooltip>
  );
}
