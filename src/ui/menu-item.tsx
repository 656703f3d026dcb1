import { Check } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { classNames } from "./class-names";

export interface MenuItemProps extends Omit<ComponentProps<"button">, "title"> {
  readonly icon?: ReactNode;
  readonly title: ReactNode;
  readonly detail?: ReactNode;
  /** Wraps `detail` instead of truncating it. */
  readonly wrap?: boolean;
  /** The item's tooltip. */
  readonly hint?: string;
  /** Overrides `title` as the accessible name. */
  readonly label?: string;
  readonly selected?: boolean;
  readonly danger?: boolean;
  /** Content at the end of the row, such as a shortcut or count. */
  readonly trailing?: ReactNode;
  /** A shorter row without an icon background, for menus of simple commands. */
  readonly compact?: boolean;
}

export function MenuItem({
  icon,
  title,
  detail,
  wrap = false,
  hint,
  label,
  selected = false,
  danger = false,
  trailing,
  compact = false,
  role = "menuitem",
  className,
  ...buttonProps
}: MenuItemProps) {
  const isChoice = role === "menuitemradio" || role === "menuitemcheckbox";
  const choice = isChoice ? { "aria-checked": selected } : undefined;
  return (
    <button
      type="button"
      role={role}
      aria-label={label}
      title={hint}
      className={classNames(
        "group flex w-full gap-2.25 rounded-sm px-2 text-start transition-colors",
        "-outline-offset-2 focus-visible:bg-raised enabled:hover:bg-raised disabled:opacity-45",
        compact ? "min-h-control" : "min-h-9 phone:min-h-12",
        detail ? "py-1.5" : "items-center",
        danger && "text-danger",
        className,
      )}
      {...choice}
      {...buttonProps}
    >
      {icon && <MenuIcon icon={icon} compact={compact} danger={danger} />}
      <span className={classNames("min-w-0 flex-1", Boolean(detail) && "self-center")}>
        <span className="block truncate">{title}</span>
        {detail && (
          <span
            className={classNames("block text-sm text-ink-secondary", !wrap && "truncate")}
            title={!wrap && typeof detail === "string" ? detail : undefined}
          >
            {detail}
          </span>
        )}
      </span>
      {trailing && <span className="flex flex-none items-center self-center">{trailing}</span>}
      {selected && <Check className="self-center text-accent-text" />}
    </button>
  );
}

function MenuIcon({ icon, compact, danger }: Pick<MenuItemProps, "icon" | "compact" | "danger">) {
  const tone = danger ? "text-danger" : "text-ink-secondary";
  if (compact) return <span className={classNames("flex h-5 flex-none items-center", tone)}>{icon}</span>;
  return (
    <span
      className={classNames(
        "grid size-7 flex-none place-items-center rounded-sm",
        danger
          ? "bg-danger-tint"
          : "bg-raised group-enabled:group-hover:bg-raised-hover group-focus-visible:bg-raised-hover",
        tone,
      )}
    >
      {icon}
    </span>
  );
}

/** A titled group of menu items, with a divider above it. */
export function MenuSection({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for form fields
    <div role="group" aria-label={title} className="mt-1 border-t pt-1 first:mt-0 first:border-t-0 first:pt-0">
      <div
        aria-hidden="true"
        className="px-2 pt-2 pb-1 font-semibold text-2xs text-ink-secondary uppercase tracking-wider"
      >
        {title}
      </div>
      {children}
    </div>
  );
}

export function MenuSeparator() {
  return <hr className="mx-2 my-1" />;
}
